using Corvane.Dives;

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
            ? BrennicStyleLogParser.SplitData(log).Select(dive => new DeliveredLog("cv-brennic", dive, fileName))
            : [new DeliveredLog("cv-qnf", log, fileName, manifest)];
}
