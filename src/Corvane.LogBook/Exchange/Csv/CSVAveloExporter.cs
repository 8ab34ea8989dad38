using System.Text;
using Corvane.Dives;
using Corvane.LogBook.Partner;

namespace Corvane.LogBook.Exchange;

/// <summary>Dives with the partner's system, each in a file with the values that only this system records.</summary>
internal sealed class CSVAveloExporter : IDiveExport
{
    public IReadOnlyList<string> Extensions { get; } = ["csv"];

    public void ExportDive(ExportedDive dive, Stream file)
    {
        if (!DiveLogModeUtils.IsAveloDive(dive.Cached)) throw new InvalidDataException("file/no_avelo_dive");
        file.Write(Encoding.UTF8.GetBytes(AveloCsv.ConvertToAveloCsvString(dive.DiveLog)));
    }
}
