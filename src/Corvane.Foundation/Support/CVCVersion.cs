namespace Corvane.Foundation;

/// <summary>The running version, and the one whose news the diver has read last.</summary>
public static class CVCVersion
{
    private const string PREF_LAST_VERSION_USER_WHATSNEW = "LastCVCVersion";

    public static string Version => SystemInformation.ApplicationVersion;

    /// <summary>"0.0.0" until the diver has read any.</summary>
    public static string LastUserInfoExaminedVersion
    {
        get => ReadAllTextOrEmpty(MarkerPath) is { Length: > 0 } version ? version : "0.0.0";
        set => WholeFile.WriteText(MarkerPath, value);
    }

    public static bool HasUserLookedAtWhatsNew => LastUserInfoExaminedVersion == Version;

    private static string MarkerPath => Path.Combine(PersistentData.Folder, PREF_LAST_VERSION_USER_WHATSNEW);

    /// <summary>Makes the news of every version new again.</summary>
    public static void Clear()
    {
        try
        {
            File.Delete(MarkerPath);
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            LogManager.Trace($"The news stay read: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }
    }

    public static string ReadAllTextOrEmpty(string path) => File.Exists(path) ? File.ReadAllText(path) : "";
}
