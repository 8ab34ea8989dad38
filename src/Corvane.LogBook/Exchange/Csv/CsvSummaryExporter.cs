/*
 * Builds one table over several dives: StartTable names the file and gives the label row,
 * ExportDive writes a row for each dive, and both take their columns from DiveLogToCsv, so fields
 * stand under their labels.
 */
using System.Globalization;
using System.Text;

namespace Corvane.LogBook.Exchange;

/// <summary>All dives in one table for a spreadsheet, each in a row.</summary>
internal sealed class CsvSummaryExporter : IDiveExport
{
    public IReadOnlyList<string> Extensions { get; } = ["csv"];

    public void ExportDive(ExportedDive dive, Stream file) => file.Write(Encoding.UTF8.GetBytes(DiveLogToCsv.ToSummaryCsvString(dive.DiveLog) + Environment.NewLine));

    public (string FileName, string Heading)? StartTable(int diveCount) => (
        string.Create(CultureInfo.InvariantCulture, $"DiveLogSummary[{diveCount}]_{MachinePorts.Clock.GetLocalNow():yyyy-MM-dd_HH-mm}.csv"),
        DiveLogToCsv.CsvLogHeaderRow + Environment.NewLine);
}
