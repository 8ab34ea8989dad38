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
/// Asks the diver for files and folders. The kind of file is a term, as "Dives". Extensions stand without their dot; none allow
/// every file.
/// </summary>
public static class CVCFileBrowser
{
    /// <param name="startPath">A folder with the proposed file name.</param>
    public static Task<FileChooseResult> SaveFilePanelAsync(string startPath, string kind, IReadOnlyList<string> extensions)
        => SaveFilePanelAsync("file/save", startPath, kind, extensions);

    public static async Task<FileChooseResult> SaveFilePanelAsync(string title, string startPath, string kind, IReadOnlyList<string> extensions)
    {
        var path = await MachinePorts.FileChoosers.SaveFile(
            LocalizeHelper.Get(title),
            Path.GetFileName(startPath),
            // The choice between several is one between extensions.
            [.. extensions.Select(extension => new FileKind(LocalizeHelper.Get(kind) + (extensions.Count > 1 ? $" (*.{extension})" : ""), extension))],
            Path.GetDirectoryName(startPath));
        // What follows a dot may be the end of a date.
        var isComplete = extensions.Count == 0 || extensions.Any(extension => path?.EndsWith("." + extension, StringComparison.OrdinalIgnoreCase) == true);
        return new(path is null ? "" : isComplete ? path : Complete(path, extensions[0]));
    }

    public static async Task<FileChooseResult> OpenFilePanelAsync(string? startFolder, string? title, string kind, IReadOnlyList<string> extensions)
        => new(await Open(startFolder, title ?? "file/open_file", kind, extensions, several: false) is [var path, ..] ? path : "");

    public static async Task<MultiFileChooseResult> OpenMultipleFilesAsync(string? startFolder, string? title, string kind, IReadOnlyList<string> extensions)
        => new(await Open(startFolder, title ?? "file/open_files", kind, extensions, several: true));

    public static async Task<FileChooseResult> OpenFolderPanelAsync(string title, string? startFolder)
        => new(await MachinePorts.FileChoosers.OpenFolder(LocalizeHelper.Get(title), startFolder) ?? "");

    /// <summary>Adds the extension that the diver left out. Nobody has asked them whether to replace a file of that name, so none is.</summary>
    private static string Complete(string path, string extension)
    {
        var whole = $"{path}.{extension}";
        for (var number = 2; Path.Exists(whole); number++) whole = $"{path} ({number}).{extension}";
        return whole;
    }

    private static Task<IReadOnlyList<string>> Open(string? startFolder, string title, string kind, IReadOnlyList<string> extensions, bool several)
        => MachinePorts.FileChoosers.OpenFiles(LocalizeHelper.Get(title), extensions.Count == 0 ? [] : [new(LocalizeHelper.Get(kind), [.. extensions])], several, startFolder);
}
