namespace Corvane.TestKit;

/// <summary>What a <see cref="LocalCloud"/> keeps of the dives of an identity, each kind with its records and their metadata.</summary>
public static class DiveKinds
{
    public const string DiveLogs = "dive logs";
    public const string Details = "dive log details";
    public const string Deletes = "deletes";

    /// <summary>These have no metadata.</summary>
    public const string RawLogs = "raw logs";
}
