using Corvane.Dives;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Exchange;

/// <summary>Reads the files of <see cref="JSONExporter"/>.</summary>
internal static class JSONImporter
{
    /// <summary>The dive of the file; nothing when the file is of something else.</summary>
    public static IEnumerable<DeliveredLog> ImportDives(string filename)
    {
        var text = PatientFile.ReadText(filename).Value;
        // Nearly all are samples.
        SampleLimit.Check(text.CountJsonObjects());
        var file = text.FromJson<JsonExportModel>();
        if (file?.Log is not { DiveLogHeader: not null, DiveLogFooter: not null, FinalLog: not null } dive) return [];
        if (DiveLogSerialNumberUtil.GetDiveID(dive) is "" or "0") return [];
        dive.DiveLogSamples = file.Samples ?? [];
        if (dive.DiveLogDetails is { } details) DetailsMerge.Complete(details);
        return [ImportDiveUtil.ReadWholeDiveLog(dive)];
    }
}
