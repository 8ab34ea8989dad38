using System.Diagnostics;

namespace Corvane.Foundation;

/// <summary>
/// Small files in which the application remembers things. A write never waits and never fails: while another program holds the
/// file or the disk is full, it is tried again and again, for the last time when the program ends. But nothing is written over
/// a file that could not be read.
/// </summary>
public static class KeptText
{
    private static readonly TimeSpan Pause = TimeSpan.FromMilliseconds(200);
    private static readonly TimeSpan LongestEnd = TimeSpan.FromSeconds(4);
    private static readonly Lock Gate = new();
    private static readonly Dictionary<string, string> Unwritten = [];

    /// <summary>The files that somebody wanted to read, and whether that has ever been possible.</summary>
    private static readonly Dictionary<string, bool> IsKnown = [];

    static KeptText() => AppDomain.CurrentDomain.ProcessExit += (_, _) => Finish();

    /// <summary>The text that was written last, even if it isn't on the disk yet.</summary>
    public static ReadOutcome<string> Read(string path)
    {
        lock (Gate)
        {
            if (Unwritten.TryGetValue(path, out var unwritten)) return ReadOutcome.Found(unwritten);
        }

        var text = PatientFile.ReadText(path);
        lock (Gate)
        {
            if (text.IsUnreadable) IsKnown.TryAdd(path, false);
            else IsKnown[path] = true;
        }

        return text;
    }

    public static void Write(string path, string text)
    {
        lock (Gate)
        {
            if (!IsKnown.GetValueOrDefault(path, true))
            {
                LogManager.Trace($"{path} stays as it is, since it could not be read.", LogManager.LOGLEVEL.ERROR);
                return;
            }

            var isWaiting = Unwritten.ContainsKey(path);
            Unwritten[path] = text;
            if (isWaiting || Try(path) is not { } obstacle) return;
            LogManager.Trace($"{path} could not be stored at once: {obstacle.Message}", LogManager.LOGLEVEL.ERROR);
            if (Unwritten.Count == 1) _ = Task.Run(WriteSoon);
        }
    }

    public static void Delete(string path)
    {
        lock (Gate) Unwritten.Remove(path);
        PatientFile.Delete(path);
        lock (Gate) IsKnown.Remove(path);
    }

    /// <summary>Keeps a file that makes no sense as "NAME.damaged", before anything is written over it.</summary>
    public static void SetAside(string path)
    {
        try
        {
            PatientFile.Copy(path, path + ".damaged");
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            lock (Gate) IsKnown[path] = false;
            throw;
        }
    }

    /// <summary>Writes what still waits, as far as that can be done in some seconds. Not for the main thread.</summary>
    public static void Finish()
    {
        for (var start = Stopwatch.GetTimestamp(); !TryAll() && Stopwatch.GetElapsedTime(start) < LongestEnd;) Thread.Sleep(Pause);
    }

    private static async Task WriteSoon()
    {
        do await Task.Delay(Pause);
        while (!TryAll());
    }

    private static bool TryAll()
    {
        lock (Gate)
        {
            foreach (var path in Unwritten.Keys.ToArray()) Try(path);
            return Unwritten.Count == 0;
        }
    }

    /// <summary>Tries once and doesn't wait, because the main thread may be waiting for the lock.</summary>
    private static Exception? Try(string path)
    {
        try
        {
            WholeFile.WriteTextAtOnce(path, Unwritten[path]);
            Unwritten.Remove(path);
            return null;
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            // The folder is gone, and with it what the text was about: nobody needs the text any more. But the whole disk may come back.
            if (ex is DirectoryNotFoundException && Directory.Exists(PersistentData.Folder)) Unwritten.Remove(path);
            return ex;
        }
    }
}
