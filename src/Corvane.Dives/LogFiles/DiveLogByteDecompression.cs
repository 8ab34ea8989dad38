namespace Corvane.Dives;

/// <summary>Turns what a dive computer delivers, or a log file holds, into the plain bytes that the log readers take.</summary>
public static class DiveLogByteDecompression
{
    public const uint DATA_FORMAT_BRENNIC = 16;
    public const uint DATA_FORMAT_SELECTIVE = 48;

    /// <summary>The latest download of an account, beside its log book.</summary>
    public const string RecentLogFileName = "recent.cvlogdata";

    /// <summary>None for an unknown format.</summary>
    /// <param name="recentLogFolder">Where to keep a copy of the latest download for support. Other callers leave it out.</param>
    public static byte[]? DecompressLog(byte[]? compressed, uint dataFormat, string? recentLogFolder = null)
    {
        if (compressed is not { Length: > 0 }) throw new ArgumentNullException(null, "DecompressLog read in an empty or corrupt file.");
        int rowLength;
        switch (dataFormat)
        {
            case DATA_FORMAT_BRENNIC:
                rowLength = 16;
                break;
            case DATA_FORMAT_SELECTIVE:
                rowLength = 32;
                break;
            default:
                return null;
        }

        LogManager.Trace("-= Decompress Selective =-", LogManager.LOGLEVEL.GENERAL);
        var log = ByteCompressionUtil.Decompress(compressed, rowLength);
        if (recentLogFolder is not null) KeepCopy(log, recentLogFolder);
        return log;
    }

    public static byte[] DecompressLogBasedOnFileName(string path)
    {
        var extension = Path.GetExtension(path).TrimStart('.').ToLowerInvariant();
        return extension switch
        {
            DiveLogFileExtensionConstants.COMPRESSED_LEGACY_LOG_EXTENSION => DecompressLog(PatientFile.ReadBytes(path).Value, DATA_FORMAT_BRENNIC)!,
            DiveLogFileExtensionConstants.SELECTIVE_LOG_EXTENSION => ExpandSelective(PatientFile.ReadBytes(path).Value),
            DiveLogFileExtensionConstants.UNCOMPRESSED_LEGACY_LOG_EXTENSION
                or DiveLogFileExtensionConstants.DIAGNOSTIC_LOG_EXTENSION => PatientFile.ReadBytes(path).Value,
            _ => throw new ArgumentException("Expected a file with an extension matching one of: cvlogz cvlogzp cvlogdata but got" + extension),
        };
    }

    /// <summary>A log saved from a dive computer into a folder is expanded already.</summary>
    private static byte[] ExpandSelective(byte[] log) => log is [RecordType.Opening0, ..] ? log : DecompressLog(log, DATA_FORMAT_SELECTIVE)!;

    /// <summary>Only logs a failure: the dive has been received, and must not be lost because its copy can't be written.</summary>
    private static void KeepCopy(byte[] log, string folder)
    {
        try
        {
            File.WriteAllBytes(Path.Combine(folder, RecentLogFileName), log);
        }
        catch (Exception ex)
        {
            LogManager.Trace($"No copy of the log kept: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }
    }
}
