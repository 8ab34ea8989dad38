using Avalonia.Controls;
using Avalonia.Platform.Storage;

namespace Corvane.App.Machine;

/// <summary>The system's own file dialogs, opened over the window.</summary>
public sealed class FileChoosers(TopLevel window) : IFileChoosers
{
    private IStorageProvider Storage => window.StorageProvider;

    public async Task<IReadOnlyList<string>> OpenFiles(string title, IReadOnlyList<FileKind> kinds, bool several, string? startFolder = null)
        => Paths(await Storage.OpenFilePickerAsync(new FilePickerOpenOptions
        {
            Title = title,
            AllowMultiple = several,
            FileTypeFilter = Types(kinds),
            SuggestedStartLocation = await Folder(startFolder),
        }));

    public async Task<string?> OpenFolder(string title, string? startFolder = null)
        => Paths(await Storage.OpenFolderPickerAsync(new FolderPickerOpenOptions
        {
            Title = title,
            SuggestedStartLocation = await Folder(startFolder),
        })) is [var folder, ..] ? folder : null;

    public async Task<string?> SaveFile(string title, string proposedName, IReadOnlyList<FileKind> kinds, string? startFolder = null)
    {
        // On Linux the extension would be added after the question whether to replace a file, and so another one be replaced.
        var completesName = !OperatingSystem.IsLinux();
        using var file = await Storage.SaveFilePickerAsync(new FilePickerSaveOptions
        {
            Title = title,
            SuggestedFileName = proposedName,
            DefaultExtension = completesName && kinds is [{ Extensions: [var extension, ..] }, ..] ? extension : null,
            FileTypeChoices = completesName ? Types(kinds) : null,
            ShowOverwritePrompt = true,
            SuggestedStartLocation = await Folder(startFolder),
        });
        return file?.TryGetLocalPath();
    }

    public void Reveal(string path) => _ = NativeSystemFolderOpener.OpenSystemFolder(path);

    private async Task<IStorageFolder?> Folder(string? path)
        => string.IsNullOrEmpty(path) ? null : await Storage.TryGetFolderFromPathAsync(path);

    private static List<string> Paths(IEnumerable<IStorageItem> items) => [.. items.Select(item => item.TryGetLocalPath()).OfType<string>()];

    /// <summary>
    /// Adds every ending in capitals, as cameras and dive computers write it. On some systems "*.zip" doesn't match "DIVES.ZIP".
    /// </summary>
    private static List<FilePickerFileType>? Types(IReadOnlyList<FileKind> kinds) => kinds.Count == 0 ? null : [.. kinds.Select(kind =>
        new FilePickerFileType(kind.Name)
        {
            Patterns = [.. kind.Extensions.SelectMany(extension => new[] { "*." + extension, "*." + extension.ToUpperInvariant() }).Distinct()],
        })];
}
