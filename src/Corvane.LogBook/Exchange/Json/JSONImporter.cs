using Corvane.Dives;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Exchange;

/// <summary>Reads the files of <see cref="JSONExporter"/>.</summary>
internal static class JSONImporter
{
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
