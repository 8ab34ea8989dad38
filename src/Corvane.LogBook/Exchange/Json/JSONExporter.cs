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
    /// The times of a dive computer's samples follow from its interval, and its profiles begin at 0. Other programs keep to no
    /// interval and begin later: only then does the file tell times.
    /// </summary>
    private static IReadOnlyList<DiveLogSample> GetSamples(DiveLog dive)
        => dive.DiveLogSamples is [{ RawBytes: null } first, ..] samples && (first.TimeSinceStartInSeconds > 0 || first.Time > 0)
            ? [.. samples.Select(sample => sample with { Time = (int)MathF.Round(UnitConverter.SecondsToMs(sample.TimeSinceStartInSeconds)) })]
            : dive.DiveLogSamples;
}
