namespace Corvane.Dives;

/// <summary>Extensions of log files, without their dot.</summary>
public static class DiveLogFileExtensionConstants
{
    /// <summary>Compressed, rows of 16 bytes.</summary>
    public const string COMPRESSED_LEGACY_LOG_EXTENSION = "cvlogz";

    /// <summary>Compressed, rows of 32 bytes.</summary>
    public const string SELECTIVE_LOG_EXTENSION = "cvlogzp";

    public const string UNCOMPRESSED_LEGACY_LOG_EXTENSION = "cvlogdata";
    public const string DIAGNOSTIC_LOG_EXTENSION = "diag";

    /// <summary>The cached list of the dives that a computer holds.</summary>
    public const string MANIFEST_EXTENSION = "cvman";
}
