namespace Corvane.Foundation;

/// <summary>The running version, and the one whose news the diver has read last.</summary>
public static class CVCVersion
{
    private const string PREF_LAST_VERSION_USER_WHATSNEW = "LastCVCVersion";

    public static string Version => SystemInformation.ApplicationVersion;

    /// <summary>The version whose news the diver has read last; "0.0.0" until they have read any.</summary>
    public static string LastUserInfoExaminedVersion
    {
        get => KeptText.Read(MarkerPath).Or("") is { Length: > 0 } version ? version : "0.0.0";
        set => KeptText.Write(MarkerPath, value);
    }

    /// <summary>Also true while nobody knows: the next start tells the news then.</summary>
    public static bool HasUserLookedAtWhatsNew => KeptText.Read(MarkerPath).IsUnreadable || LastUserInfoExaminedVersion == Version;

    private static string MarkerPath => Path.Combine(PersistentData.Folder, PREF_LAST_VERSION_USER_WHATSNEW);

    /// <summary>Forgets which news the diver has read.</summary>
    public static void Clear() => KeptText.Write(MarkerPath, "");
}
