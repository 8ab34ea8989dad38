namespace Corvane.LogBook.DiveComputers;

/// <summary>What only some systems do for dive computers. Whoever can do it puts itself in.</summary>
public static class PlatformIntegration
{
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
