using System.Diagnostics;
using Microsoft.Data.Sqlite;
using static SQLitePCL.raw;

namespace Corvane.Foundation;

/// <summary>
/// Moves and deletes files and folders. Another program, a virus scanner or a backup, may hold one for a second or two, and
/// Windows refuses it that long. So it is tried again, but not on the main thread, where the window would stand still.
/// </summary>
public static class PatientFile
{
    private const int AccessDenied = unchecked((int)0x80070005);

    /// <summary>A folder that is being deleted keeps its files until the last one who reads them is done.</summary>
    private const int FolderNotEmpty = unchecked((int)0x80070091);

    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(4);
    private static readonly TimeSpan Pause = TimeSpan.FromMilliseconds(50);

    /// <summary>A file replaces the one at the target; for a folder the target must be free.</summary>
    public static void Move(string source, string target) => Try(
        () =>
        {
            if (Directory.Exists(source)) Directory.Move(source, target);
            else File.Move(source, target, overwrite: true);
        },
        target,
        source);

    /// <summary>Deletes a file, or a folder with all that is in it. Neither need be there.</summary>
    public static void Delete(string path) => Try(
        () =>
        {
            if (Directory.Exists(path)) Directory.Delete(path, recursive: true);
            else if (File.Exists(path)) File.Delete(path);
        },
        path);

    /// <summary>Repeats the work while another program holds a file. If that lasts, the failure names the file in use.</summary>
    /// <param name="paths">The files and folders that the work needs for itself.</param>
    public static void Try(Action work, params string[] paths)
    {
        for (var start = Stopwatch.GetTimestamp(); ; Thread.Sleep(Pause))
        {
            try
            {
                work();
                return;
            }
            catch (Exception ex) when (MayBeHeld(ex))
            {
                if (!MachinePorts.MainLoop.IsMainThread && Stopwatch.GetElapsedTime(start) < Patience) continue;
                if (paths.SelectMany(FilesOf).FirstOrDefault(FileUtil.IsInUse) is { } held) throw LockFile.InUse(held);
                throw;
            }
        }
    }

    /// <summary>Windows answers a program that wants to replace an open file as if that were write-protected.</summary>
    private static bool MayBeHeld(Exception ex) => LockFile.IsLocked(ex)
        || ex is SqliteException { SqliteErrorCode: SQLITE_BUSY }
        || (OperatingSystem.IsWindows() && ex is IOException or UnauthorizedAccessException && ex.HResult is AccessDenied or FolderNotEmpty);

    private static IEnumerable<string> FilesOf(string path) => Directory.Exists(path) ? Directory.EnumerateFiles(path, "*", SearchOption.AllDirectories) : [path];
}
