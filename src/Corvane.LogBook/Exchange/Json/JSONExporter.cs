using System.Text;
using Newtonsoft.Json;

namespace Corvane.LogBook.Exchange;

/// <summary>Dives with every value that the application knows, each in a file. <see cref="JSONImporter"/> brings them back.</summary>
internal sealed class JSONExporter : IDiveExport
{
    public IReadOnlyList<string> Extensions { get; } = ["json"];

    public void ExportDive(ExportedDive dive, Stream file)
        => file.Write(Encoding.UTF8.GetBytes(new JsonExportModel(dive.DiveLog, dive.DiveLog.DiveLogSamples).ToJson(Formatting.Indented)));
}
