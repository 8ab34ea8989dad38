namespace Corvane.Foundation;

/// <summary>
/// A folder of its own for copies that are needed for a moment. It goes when it is disposed of, and what killed work has left goes at
/// the next start: nowhere else is a file deleted that the diver may have saved.
/// </summary>
public sealed class ScratchFolder : IDisposable
{
    public ScratchFolder() => Directory.CreateDirectory(Path);

    public string Path { get; } = System.IO.Path.Combine(All, Guid.NewGuid().ToString("N"));

    private static string All => System.IO.Path.Combine(PersistentData.Folder, "scratch");

    /// <summary>Only for the start of the application, when nobody uses any of them.</summary>
    public static void RemoveLeftovers() => FileUtil.Discard(All);

    public string File(string name) => System.IO.Path.Combine(Path, name);

    /// <summary>Waits for other programs that have a file open. Not for the main thread.</summary>
    public void Dispose() => FileUtil.Discard(Path);
}
