using Corvane.Dives;
using Corvane.LogBook.Store;
using Newtonsoft.Json;

namespace Corvane.LogBook.Exchange;

/// <summary>Reads the files of <see cref="JSONExporter"/>.</summary>
internal static class JSONImporter
{
    /// <summary>Whether the file begins as these do. Also true for a file that can't be opened, so that the import reports it.</summary>
    public static bool IsDive(string path)
    {
        try
        {
            using var json = new JsonTextReader(new StreamReader(PatientFile.OpenRead(path)));
            return json.Read() && json.Read() && json.Value is nameof(JsonExportModel.Log) or nameof(JsonExportModel.Samples);
        }
        catch (Exception ex) when (ex is JsonException or IOException or UnauthorizedAccessException)
        {
            return ex is not JsonException;
        }
    }

    /// <summary>The dive of the file. Fails when another program has written it.</summary>
    public static IEnumerable<DeliveredLog> ImportDives(string filename)
    {
        var text = PatientFile.ReadText(filename).Value;
        // Nearly all are samples.
        SampleLimit.Check(text.CountJsonObjects());
        // A list can't be one of these files. Reading it as one would fail as if it was damaged.
        var file = text.TrimStart().StartsWith('[') ? null : text.FromJson<JsonExportModel>();
        if (file?.Log is not { DiveLogHeader: not null, DiveLogFooter: not null, FinalLog: not null } dive || DiveLogSerialNumberUtil.GetDiveID(dive) is "" or "0")
            throw new UnknownFileException();
        dive.DiveLogSamples = file.Samples ?? [];
        if (dive.DiveLogDetails is { } details) DetailsMerge.Complete(details);
        return [ImportDiveUtil.ReadWholeDiveLog(dive)];
    }
}
