/*
 * Writes a dive as a summary row and sample rows that together keep what the older columns would
 * drop. ToWholeRows first replaces a zero or negative sample rate in the dive itself, so the
 * caller's header changes too, then takes the id and builds the rows. The sample rows are made
 * anew at each enumeration.
 */
using Corvane.Dives;

namespace Corvane.LogBook.Store;

// Rows from which a dive comes back with every value.
internal static partial class DiveLogMapping
{
    private static readonly RowMap<WholeSample, DiveLogSample> WholeSamples = new(column => column);

    public static (WholeSummary Summary, IEnumerable<WholeSample> Samples) ToWholeRows(DiveLog dive)
    {
        var hasUnevenIntervals = dive.DiveLogHeader.SampleRateMs < 0;
        // Older installations time the samples by the rate.
        if (dive.DiveLogHeader.SampleRateMs < 1) dive.DiveLogHeader.SampleRateMs = MeanInterval(dive);
        var id = DiveLogSerialNumberUtil.GetDiveID(dive);
        var withoutDetails = new DiveLog
        {
            DiveLogHeader = dive.DiveLogHeader, DiveLogFooter = dive.DiveLogFooter, FinalLog = dive.FinalLog, DbVersion = dive.DbVersion, DiveID = id,
            ToldAverageDepth = dive.ToldAverageDepth, ToldTankGases = dive.ToldTankGases, ToldTankPressures = dive.ToldTankPressures,
        };
        return (Fill(new WholeSummary { DiveLog = withoutDetails, HasUnevenIntervals = hasUnevenIntervals }, dive), dive.DiveLogSamples.Select(sample =>
        {
            var row = new WholeSample { diveLogId = id };
            WholeSamples.Write(sample, row);
            return row;
        }));
    }

    /// <summary>
    /// Spreads the dive time over the gaps between samples, leaving out those with raw bytes: 600
    /// seconds and 61 samples give 600000 / 60 = 10000 ms.
    /// </summary>
    private static int MeanInterval(DiveLog dive)
    {
        var samples = dive.DiveLogSamples.Count(sample => sample.RawBytes is null);
        return samples > 1 && dive.DiveLogFooter.DiveTimeInSeconds > 0 ? (int)(dive.DiveLogFooter.DiveTimeInSeconds * 1000L / (samples - 1)) : SampleRateMsOfOldRows;
    }
}
