using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Corvane.App.Machine;

/// <summary>Shows a file or a folder in the system's file manager.</summary>
public static class NativeSystemFolderOpener
{
    private static readonly TimeSpan TimeToFail = TimeSpan.FromSeconds(3);

    public static async Task OpenSystemFolder(string path)
    {
        try
        {
            using var process = Process.Start(Command(path, CurrentSystem))!;
            if (!await HasFailed(process)) return;
            LogManager.Trace($"Error code: {process.ExitCode}", LogManager.LOGLEVEL.ERROR);
            await ShowError($"Error opening: {path}");
        }
        catch (Exception ex)
        {
            LogManager.Trace($"Error opening file: {ex}", LogManager.LOGLEVEL.ERROR);
            await ShowError($"Error opening: {path}\n\n{ex.Message}");
        }
    }

    /// <summary>A folder is opened, a file is shown selected in its folder where the system can do that.</summary>
    public static ProcessStartInfo Command(string path, OSPlatform system)
    {
        var isFolder = Directory.Exists(path);
        if (system == OSPlatform.Windows)
        {
            // Explorer splits its command line by itself: only the path may be in quotes, not the whole argument.
            var quoted = $"\"{path.Replace('/', '\\')}\"";
            return new ProcessStartInfo("explorer.exe", isFolder ? quoted : "/select," + quoted);
        }

        if (system == OSPlatform.OSX) return new ProcessStartInfo("open", isFolder ? [path] : ["-R", path]);
        return new ProcessStartInfo("xdg-open", [isFolder ? path : Path.GetDirectoryName(path) ?? path]);
    }

    private static Task<AlertAnswer> ShowError(string text) => MachinePorts.Dialogs.Show(new Alert(DisplayText.Escape(text), "Error", AlertIcon.None));

    private static OSPlatform CurrentSystem
        => OperatingSystem.IsWindows() ? OSPlatform.Windows : OperatingSystem.IsMacOS() ? OSPlatform.OSX : OSPlatform.Linux;

    /// <summary>
    /// A file manager that still runs after a while has not failed. That of Windows ends with 1 even when all went well.
    /// </summary>
    private static async Task<bool> HasFailed(Process process)
    {
        await Task.WhenAny(process.WaitForExitAsync(), Task.Delay(TimeToFail));
        return process.HasExited && process.ExitCode != 0 && !(OperatingSystem.IsWindows() && process.ExitCode == 1);
    }
}
