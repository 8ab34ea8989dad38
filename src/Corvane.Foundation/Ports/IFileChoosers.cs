namespace Corvane.Foundation;

/// <summary>One kind of file that a chooser offers: its name for the diver and the extensions without their dot.</summary>
public sealed record FileKind(string Name, params string[] Extensions);

/// <summary>Lets the diver pick files and folders. Cancelling is a result, not an error: nothing, or an empty list.</summary>
public interface IFileChoosers
{
    Task<IReadOnlyList<string>> OpenFiles(string title, IReadOnlyList<FileKind> kinds, bool several, string? startFolder = null);

    Task<string?> OpenFolder(string title, string? startFolder = null);

    Task<string?> SaveFile(string title, string proposedName, IReadOnlyList<FileKind> kinds, string? startFolder = null);

    /// <summary>Shows the file or folder in the system's file manager.</summary>
    void Reveal(string path);
}

public sealed class CancellingFileChoosers : IFileChoosers
{
    public Task<IReadOnlyList<string>> OpenFiles(string title, IReadOnlyList<FileKind> kinds, bool several, string? startFolder = null)
        => Task.FromResult<IReadOnlyList<string>>([]);

    public Task<string?> OpenFolder(string title, string? startFolder = null) => Task.FromResult<string?>(null);

    public Task<string?> SaveFile(string title, string proposedName, IReadOnlyList<FileKind> kinds, string? startFolder = null)
        => Task.FromResult<string?>(null);

    public void Reveal(string path)
    {
    }
}
