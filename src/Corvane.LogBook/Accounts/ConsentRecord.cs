namespace Corvane.LogBook.Accounts;

/// <summary>What the diver said when asked for leave to use their data, when and how.</summary>
public sealed class ConsentRecord
{
    public string Status { get; set; } = ConsentStatus.NotSet;

    /// <summary>Unix seconds.</summary>
    public uint Timestamp { get; set; }

    public string Version { get; set; } = "";
    public string Description { get; set; } = "";
    public string Method { get; set; } = "";

    public bool IsGranted() => Status == ConsentStatus.Granted;

    public bool IsRejected() => Status == ConsentStatus.Revoked;
}

internal static class ConsentStatus
{
    public const string NotSet = "not_set";
    public const string Granted = "granted";
    public const string Revoked = "revoked";
}
