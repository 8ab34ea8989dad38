/*
 * Adds sample values that the older table has no column for, which RowMap fills by name, upper or
 * lower case.
 */
namespace Corvane.LogBook.Store;

/// <inheritdoc cref="WholeSummary"/>
internal sealed class WholeSample : dive_log_records
{
    public int SolenoidFiredCount { get; set; }
    public int GasTimeData { get; set; }
    public int AveloGasPercentRemaining { get; set; }
    public int AveloBuoyancyGrams { get; set; }
    public int AveloPumpingStatus { get; set; }
    public int AveloRMV { get; set; }
}
