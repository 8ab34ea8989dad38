using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveComputers;

/// <summary>What only some systems do for dive computers. Whoever can do it puts itself in.</summary>
public static class PlatformIntegration
{
    /// <summary>Takes in the dives that another application has handed over.</summary>
    public static Action<ILocalCache> ImportDives { get; set; } = _ => { };

    /// <summary>Dives can be handed over before there is a log book to take them.</summary>
    public static void InitializeAutoDiveImporter(ILocalCache localCache) => localCache.OnLoadingProgressFinished += _ => ImportDives(localCache);

    public static void AutoDiveImporterSetup(string? user, ILocalCache localCache)
    {
        if (!string.IsNullOrEmpty(user)) ImportDives(localCache);
    }

    /// <summary>From now on dives can come only in the background.</summary>
    public static void LostFocus(AgentWatchDog watchDog)
    {
        watchDog.UpdateTimesForBackgroundDownloader();
        BackgroundLogDownloader.StartService();
    }

    /// <summary>An unpacked archive may have lost the mark that makes a program of a file.</summary>
    public static void MacModifyToEditorExecutable(string path)
    {
        if (OperatingSystem.IsWindows() || !File.Exists(path)) return;
        try
        {
            const UnixFileMode execute = UnixFileMode.UserExecute | UnixFileMode.GroupExecute | UnixFileMode.OtherExecute;
            var mode = File.GetUnixFileMode(path);
            if ((mode & execute) != execute) File.SetUnixFileMode(path, mode | execute);
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            LogManager.Trace("Unable to modify executable: " + ex.Message, LogManager.LOGLEVEL.ERROR);
        }
    }
}
