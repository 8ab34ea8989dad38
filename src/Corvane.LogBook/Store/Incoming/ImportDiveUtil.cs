using Corvane.Dives;
using Corvane.LogBook.Uddf;

namespace Corvane.LogBook.Store;

/// <summary>Gets dives ready for the log book that come from elsewhere.</summary>
public static class ImportDiveUtil
{
    /// <summary>The dives of a dive computer's log file.</summary>
    public static IEnumerable<DeliveredLog> ReadCvLogFile(string path)
        => ReadCvLog(DiveLogByteDecompression.DecompressLogBasedOnFileName(path), Path.GetFileName(path));

    /// <summary>The dives in the bytes of a log: an older computer's whole memory may hold many.</summary>
    /// <param name="manifest">The log's entry in the dive computer's list, if it comes from there.</param>
    public static IEnumerable<DeliveredLog> ReadCvLog(byte[] log, string? fileName, ManifestRecord? manifest = null)
        => RawDiveLogParserDecider.Decide(log) is BrennicStyleLogParser
            ? ReadMemoryImage(log).Select(dive => new DeliveredLog("cv-brennic", dive, fileName))
            : [new DeliveredLog("cv-qnf", log, fileName, manifest)];

    /// <summary>The dives of a UDDF file. Fails before the first one when the file is not sound.</summary>
    public static IEnumerable<DeliveredLog> ReadUDDF(string path, CancellationToken cancellation = default)
    {
        var file = new UDDFFormatSplitter(() => PatientFile.OpenRead(path), cancellation);
        var name = Path.GetFileName(path);
        return file.Split().Select((dive, before) => new DeliveredLog("uddf", dive.Document, name, OtherData: dive.LogId)
        {
            Sites = file.Sites,
            ReadSoFar = (before + 1d) / file.DiveCount,
        });
    }

    /// <summary>A dive without its log: as another program knows it, or a table of the older kind.</summary>
    public static DeliveredLog ReadDiveLog(DiveLog dive) => ReadRows(DiveLogMapping.ToDBLogs(dive), DiveLogMapping.ToDBRecords(dive), dive.FileName, dive.DiveLogDetails);

    /// <summary>A dive that this application has written with every value, but without its log. It never takes the place of a log with samples.</summary>
    public static DeliveredLog ReadWholeDiveLog(DiveLog dive)
    {
        var (summary, samples) = DiveLogMapping.ToWholeRows(dive);
        var fileName = string.IsNullOrEmpty(dive.FileName) ? dive.DiveLogDetails?.FileName : dive.FileName;
        return ReadRows(summary, samples, fileName, dive.DiveLogDetails) with { IsTranscript = true };
    }

    /// <summary>
    /// The final record says which computer the dives are from. Without it they would count as those of an unknown one, and
    /// be added a second time.
    /// </summary>
    private static IReadOnlyList<byte[]> ReadMemoryImage(byte[] log)
    {
        var dives = BrennicStyleLogParser.SplitData(log);
        return dives.Count == 0 || BrennicStyleLogParser.GetLogVersion(log) >= 0
            ? dives
            : throw new InvalidDataException("file/log_without_final_record");
    }

    internal static DeliveredLog ReadRows(
        dive_logs summary, IEnumerable<dive_log_records> samples, string? fileName, DiveLogDetails? details, uint createdUnixTime = 0)
    {
        // Names of logs begin with the model; older versions have also stored the bare number of a dive.
        if (string.IsNullOrEmpty(fileName) || char.IsAsciiDigit(fileName[0])) fileName = DiveLogFileNameUtils.GetDiveLogFileName(DiveLogMapping.ToDiveLog(summary));
        return new("cv-clouddb", CVLogCloudDBFormatHandler.GetStorableBytes(summary, samples), fileName, CreatedUnixTime: createdUnixTime, Details: details);
    }
}
