using System.Collections.Concurrent;
using System.Text;
using System.Text.RegularExpressions;

namespace Corvane.Foundation;

/// <summary>
/// Writes a file whole or not at all: the new content goes into a file beside it, which then takes its place. A fault,
/// a full disk or a power cut in the middle leaves the old file as it was.
/// </summary>
public static partial class WholeFile
{
    private static readonly ConcurrentDictionary<string, byte> Unfinished = new();

    /// <summary>For writers that open a file by its path: they get the path of the new file beside the old one.</summary>
    public static void Replace(string path, Action<string> writeTo) => Replace(path, writeTo, PatientFile.Move);

    public static Task ReplaceAsync(string path, Func<string, Task> writeTo)
        => ReplaceAsync(path, writeTo, (beside, target) => Task.Run(() => PatientFile.Move(beside, target)));

    /// <summary>Deletes what writers that were killed have left in the folder; what this process writes stays.</summary>
    public static void RemoveLeftovers(string folder)
    {
        foreach (var file in Directory.GetFiles(Path.GetFullPath(folder)))
        {
            if (Leftover().Match(file) is { Success: true } name && !Unfinished.ContainsKey(name.Groups["beside"].Value)) FileUtil.Discard(file);
        }
    }

    public static void Write(string path, Action<Stream> write) => Replace(path, beside => WriteNew(beside, write));

    public static void Write(string path, byte[] content) => Write(path, file => file.Write(content));

    public static void WriteText(string path, string text) => Write(path, Encoding.UTF8.GetBytes(text));

    /// <summary>The name of an unfinished new file, or of one that belongs to it, such as the journal of a database.</summary>
    [GeneratedRegex(@"^(?<beside>.+\.[0-9a-f]{32}\.new)([.-][a-z.-]+)?$")]
    private static partial Regex Leftover();

    /// <summary>Fails at once when another program holds the file.</summary>
    internal static void WriteTextAtOnce(string path, string text) => Replace(
        path,
        beside => WriteNew(beside, file => file.Write(Encoding.UTF8.GetBytes(text))),
        (beside, target) => File.Move(beside, target, overwrite: true));

    private static void WriteNew(string path, Action<Stream> write)
    {
        using var file = new FileStream(path, FileMode.CreateNew);
        write(file);
        file.Flush(flushToDisk: true);
    }

    private static void Replace(string path, Action<string> writeTo, Action<string, string> move) => ReplaceAsync(
        path,
        beside =>
        {
            writeTo(beside);
            return Task.CompletedTask;
        },
        (beside, target) =>
        {
            move(beside, target);
            return Task.CompletedTask;
        }).GetAwaiter().GetResult();

    private static async Task ReplaceAsync(string path, Func<string, Task> writeTo, Func<string, string, Task> move)
    {
        // A name of its own, so that two writers at once don't mix: the last to finish wins.
        var beside = $"{Path.GetFullPath(path)}.{Guid.NewGuid():N}.new";
        Unfinished[beside] = 0;
        try
        {
            await writeTo(beside);
            // The rest must not need the main thread, which some callers block until this has ended.
            await move(beside, path).ConfigureAwait(false);
        }
        catch
        {
            try
            {
                File.Delete(beside);
            }
            catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
            {
                // A virus scanner has it, perhaps. Nobody needs to wait for that.
                _ = Task.Run(() => FileUtil.Discard(beside));
            }

            throw;
        }
        finally
        {
            Unfinished.TryRemove(beside, out _);
        }
    }
}
