namespace Corvane.Foundation;

/// <summary>What the diver chose: nothing when <see cref="IsCanceled"/>.</summary>
public sealed record FileChooseResult(string Path)
{
    public bool IsCanceled => Path.Length == 0;
}

public sealed record MultiFileChooseResult(IReadOnlyList<string> Paths)
{
    public bool IsCanceled => Paths.Count == 0;
}

/// <summary>
/// Asks the diver for files and folders. Extensions are given without their dot, and an empty list allows every file. The dialog
/// calls the kind of file by its content, a term such as "Dives", or else by its extensions.
/// </summary>
public static class CVCFileBrowser
{
    /// <param name="startPath">The folder to begin in, with the proposed file name.</param>
    public static Task<FileChooseResult> SaveFilePanelAsync(string startPath, IReadOnlyList<string> extensions, string? content = null)
        => SaveFilePanelAsync("file/save", startPath, extensions, content);

    public static async Task<FileChooseResult> SaveFilePanelAsync(string title, string startPath, IReadOnlyList<string> extensions, string? content = null)
    {
        var path = await MachinePorts.FileChoosers.SaveFile(
            LocalizeHelper.Get(title),
            Path.GetFileName(startPath),
            // Several extensions are offered one by one and by name, so that the diver can choose between them.
            [.. extensions.Select(extension => Kind([extension], extensions.Count == 1 ? content : null))],
            Path.GetDirectoryName(startPath));
        // A dot alone doesn't prove that there is an extension: it may belong to a date.
        var isComplete = extensions.Count == 0 || extensions.Any(extension => path?.EndsWith("." + extension, StringComparison.OrdinalIgnoreCase) == true);
        return new(path is null ? "" : isComplete ? path : Complete(path, extensions[0]));
    }

    public static async Task<FileChooseResult> OpenFilePanelAsync(string? startFolder, string? title, IReadOnlyList<string> extensions, string? content = null)
        => new(await Open(startFolder, title ?? "file/open_file", extensions, content, several: false) is [var path, ..] ? path : "");

    public static async Task<MultiFileChooseResult> OpenMultipleFilesAsync(
        string? startFolder, string? title, IReadOnlyList<string> extensions, string? content = null)
        => new(await Open(startFolder, title ?? "file/open_files", extensions, content, several: true));

    public static async Task<FileChooseResult> OpenFolderPanelAsync(string title, string? startFolder)
        => new(await MachinePorts.FileChoosers.OpenFolder(LocalizeHelper.Get(title), startFolder) ?? "");

    /// <summary>Adds the extension that the diver left out. Never replaces a file: nobody has asked the diver about that.</summary>
    private static string Complete(string path, string extension)
    {
        var whole = $"{path}.{extension}";
        for (var number = 2; Path.Exists(whole); number++) whole = $"{path} ({number}).{extension}";
        return whole;
    }

    private static Task<IReadOnlyList<string>> Open(string? startFolder, string title, IReadOnlyList<string> extensions, string? content, bool several)
        => MachinePorts.FileChoosers.OpenFiles(LocalizeHelper.Get(title), extensions.Count == 0 ? [] : [Kind(extensions, content)], several, startFolder);

    private static FileKind Kind(IReadOnlyList<string> extensions, string? content)
        => new(content is null ? string.Join(", ", extensions.Select(extension => "*." + extension)) : LocalizeHelper.Get(content), [.. extensions]);
}
