using System.Diagnostics;
using Microsoft.Data.Sqlite;
using static SQLitePCL.raw;

namespace Corvane.Foundation;

/// <summary>
/// Reads, copies, moves and deletes files. Another program, a virus scanner or a backup, may hold one for a second or two, and
/// Windows refuses it that long. So it is tried again, but not on the main thread, where the window would stand still.
/// </summary>
public static class PatientFile
{
    private const int AccessDenied = unchecked((int)0x80070005);

    /// <summary>A folder that is being deleted keeps its files until the last one who reads them is done.</summary>
    private const int FolderNotEmpty = unchecked((int)0x80070091);

    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(4);
    private static readonly TimeSpan Pause = TimeSpan.FromMilliseconds(50);

    public static ReadOutcome<byte[]> ReadBytes(string path) => Read(path, file =>
    {
        if (file.Length > Array.MaxLength) throw new IOException($"{path} is too long to be read at once.");
        var content = new byte[file.Length];
        file.ReadExactly(content);
        return content;
    });

    public static ReadOutcome<string> ReadText(string path) => Read(path, file =>
    {
        using var reader = new StreamReader(file);
        return reader.ReadToEnd();
    });

    /// <summary>Opens a file that others may go on writing, replacing or deleting.</summary>
    public static FileStream OpenRead(string path)
    {
        FileStream? file = null;
        Try(() => file = new(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete), LockFile.IsLocked, [path]);
        return file!;
    }

    /// <summary>
    /// Copies a file with its time and rights, over what is at the target. A database that others may be using needs
    /// <see cref="DatabaseFile.Copy"/>.
    /// </summary>
    public static void Copy(string source, string target)
        => Try(() => File.Copy(source, target, overwrite: true), LockFile.IsLocked, [source, target]);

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
    public static void Try(Action work, params string[] paths) => Try(work, MayBeHeld, paths);

    /// <summary>Missing is only what the system calls so. Whatever else keeps the file from being read tells nothing of what is in it.</summary>
    private static ReadOutcome<T> Read<T>(string path, Func<FileStream, T> read)
        where T : notnull
    {
        try
        {
            using var file = OpenRead(path);
            return ReadOutcome.Found(read(file));
        }
        catch (Exception ex) when (ex is FileNotFoundException or DirectoryNotFoundException)
        {
            return ReadOutcome.Absent<T>(ex);
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            return ReadOutcome.Unreadable<T>(ex);
        }
    }

    private static void Try(Action work, Func<Exception, bool> mayBeHeld, string[] paths)
    {
        for (var start = Stopwatch.GetTimestamp(); ; Thread.Sleep(Pause))
        {
            try
            {
                work();
                return;
            }
            catch (Exception ex) when (mayBeHeld(ex))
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
