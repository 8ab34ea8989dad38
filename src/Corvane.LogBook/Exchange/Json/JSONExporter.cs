using System.Text;
using Corvane.Dives;
using Newtonsoft.Json;

namespace Corvane.LogBook.Exchange;

/// <summary>Dives with every value that the application knows, each in a file. <see cref="JSONImporter"/> brings them back.</summary>
internal sealed class JSONExporter : IDiveExport
{
    public IReadOnlyList<string> Extensions { get; } = ["json"];

    public void ExportDive(ExportedDive dive, Stream file)
        => file.Write(Encoding.UTF8.GetBytes(new JsonExportModel(dive.DiveLog, GetSamples(dive.DiveLog)).ToJson(Formatting.Indented)));

    /// <summary>
    /// The times of a dive computer's samples follow from its interval. Other programs keep to none, and their profiles begin after 0:
    /// of these the file has the times.
    /// </summary>
    private static IReadOnlyList<DiveLogSample> GetSamples(DiveLog dive) => dive.DiveLogSamples is [{ TimeSinceStartInSeconds: > 0 }, ..] samples
        ? [.. samples.Select(sample => sample with { Time = (int)MathF.Round(UnitConverter.SecondsToMs(sample.TimeSinceStartInSeconds)) })]
        : dive.DiveLogSamples;
}
