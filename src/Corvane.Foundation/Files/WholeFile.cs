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

    /// <summary>For writers that open a file by its path: they get the path of the file beside.</summary>
    public static void Replace(string path, Action<string> writeTo) => ReplaceAsync(path, beside =>
    {
        writeTo(beside);
        return Task.CompletedTask;
    }).GetAwaiter().GetResult();

    public static async Task ReplaceAsync(string path, Func<string, Task> writeTo)
    {
        // A name of its own, so that two writers at once don't mix: the last to finish wins.
        var beside = $"{Path.GetFullPath(path)}.{Guid.NewGuid():N}.new";
        Unfinished[beside] = 0;
        try
        {
            await writeTo(beside);
            File.Move(beside, path, overwrite: true);
        }
        catch
        {
            File.Delete(beside);
            throw;
        }
        finally
        {
            Unfinished.TryRemove(beside, out _);
        }
    }

    /// <summary>Deletes what writers that were killed have left in the folder; what this process writes stays.</summary>
    public static void RemoveLeftovers(string folder)
    {
        foreach (var file in Directory.GetFiles(Path.GetFullPath(folder)))
        {
            if (Leftover().Match(file) is { Success: true } name && !Unfinished.ContainsKey(name.Groups["beside"].Value)) FileUtil.Discard(file);
        }
    }

    public static void Write(string path, Action<Stream> write) => Replace(path, beside =>
    {
        using var file = new FileStream(beside, FileMode.CreateNew);
        write(file);
        file.Flush(flushToDisk: true);
    });

    public static void Write(string path, byte[] content) => Write(path, file => file.Write(content));

    public static void WriteText(string path, string text) => Write(path, Encoding.UTF8.GetBytes(text));

    /// <summary>What is needed for a moment to write such a file bears its name, with more behind it: the journal of a database, for example.</summary>
    [GeneratedRegex(@"^(?<beside>.+\.[0-9a-f]{32}\.new)([.-][a-z.-]+)?$")]
    private static partial Regex Leftover();
}
