using System.Text;

namespace Corvane.Foundation;

/// <summary>
/// Writes a file whole or not at all: the new content goes into a file beside it, which then takes its place. A fault,
/// a full disk or a power cut in the middle leaves the old file as it was.
/// </summary>
public static class WholeFile
{
    /// <summary>For writers that open a file by its path: they get the path of the file beside.</summary>
    public static void Replace(string path, Action<string> writeTo) => ReplaceAsync(path, beside =>
    {
        writeTo(beside);
        return Task.CompletedTask;
    }).GetAwaiter().GetResult();

    public static async Task ReplaceAsync(string path, Func<string, Task> writeTo)
    {
        // A name of its own, so that two writers at once don't mix: the last to finish wins.
        var beside = $"{path}.{Guid.NewGuid():N}.new";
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
    }

    public static void Write(string path, Action<Stream> write) => Replace(path, beside =>
    {
        using var file = new FileStream(beside, FileMode.CreateNew);
        write(file);
        file.Flush(flushToDisk: true);
    });

    public static void Write(string path, byte[] content) => Write(path, file => file.Write(content));

    public static void WriteText(string path, string text) => Write(path, Encoding.UTF8.GetBytes(text));
}
