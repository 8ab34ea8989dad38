namespace Corvane.Foundation;

/// <summary>Saves files where the diver wants them, and copies folders.</summary>
public static class CommonFileController
{
    /// <summary>Asks the diver where to, copies the file there and tells that it is done.</summary>
    /// <param name="content">See <see cref="CVCFileBrowser"/>.</param>
    public static async Task SaveFile(string filePath, string title, string extension, string? content = null)
    {
        var target = await CVCFileBrowser.SaveFilePanelAsync(title, Path.Combine(FileUtil.LastSavedPath, Path.GetFileName(filePath)), [extension], content);
        if (target.IsCanceled) return;
        await Task.Run(() => WholeFile.Replace(target.Path, beside => PatientFile.Copy(filePath, beside)));
        await CommonFileDialogues.ShowExportComplete(target.Path);
    }

    /// <summary>
    /// Copies a folder with all that is in it, over what the target has already. Answers the files that are missing
    /// from the copy: one is enough for it to have failed.
    /// </summary>
    /// <param name="renameFile">Changes the target path of a file. Files in subfolders keep theirs.</param>
    /// <param name="fallbackToMoveFile">Moves a file that may not be copied, unless it is in a subfolder.</param>
    public static IReadOnlyList<string> CopyDirectory(
        string sourceDirectory, string targetDirectory, Func<string, string>? renameFile = null, bool fallbackToMoveFile = false)
    {
        Directory.CreateDirectory(targetDirectory);
        var missing = new List<string>();
        foreach (var file in Directory.GetFiles(sourceDirectory))
        {
            var target = Path.Combine(targetDirectory, Path.GetFileName(file));
            if (renameFile is not null) target = renameFile(target);
            if (!TryTo("copy", file, () => PatientFile.Copy(file, target), out var isForbidden)
                && !(isForbidden && fallbackToMoveFile && TryTo("move", file, () => PatientFile.Move(file, target), out _)))
            {
                missing.Add(file);
            }
        }

        foreach (var folder in Directory.GetDirectories(sourceDirectory))
            missing.AddRange(CopyDirectory(folder, Path.Combine(targetDirectory, Path.GetFileName(folder))));
        return missing;
    }

    private static bool TryTo(string action, string file, Action work, out bool isForbidden)
    {
        isForbidden = false;
        try
        {
            work();
            return true;
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            LogManager.Trace($"Failed to {action} file: {file}\n{ex}", LogManager.LOGLEVEL.DEBUG);
            isForbidden = ex is UnauthorizedAccessException;
            return false;
        }
    }
}
