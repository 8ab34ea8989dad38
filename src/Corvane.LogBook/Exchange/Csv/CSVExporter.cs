using System.Text;

namespace Corvane.LogBook.Exchange;

/// <summary>Dives with their profiles for a spreadsheet, each in a file.</summary>
internal sealed class CSVExporter : IDiveExport
{
    public IReadOnlyList<string> Extensions { get; } = ["csv"];

    public void ExportDive(ExportedDive dive, Stream file) => file.Write(Encoding.UTF8.GetBytes(DiveLogToCsv.ConvertToCsvString(dive.DiveLog)));
}
