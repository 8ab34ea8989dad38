using Corvane.LogBook.Store;
using Microsoft.Data.Sqlite;
using static SQLitePCL.raw;

namespace Corvane.LogBook.Exchange;

/// <summary>What several screens do with files.</summary>
internal static class CommonFileController
{
    /// <summary>
    /// Takes the dives of another log book into the one at <paramref name="databasePath"/>, which the cache shows. Whatever
    /// goes wrong stands in the report; the copy that was read then stays beside the file.
    /// </summary>
    public static async Task<ImportDiveLogLogDataReport> ImportCorvaneCloudDb(
        string filePath, string databasePath, ILocalCache localCache, CancellationToken cancellation)
    {
        using var progress = MachinePorts.Dialogs.ShowProgress("common/loading", "file/loading_cloud_dives", canCancel: true);
        using var stop = CancellationTokenSource.CreateLinkedTokenSource(cancellation, progress.Cancelled);
        var report = new ImportDiveLogLogDataReport();
        string? copy = null;
        try
        {
            copy = await Task.Run(() => FileImportSanitizer.CopyFileForSanitizing(filePath), CancellationToken.None);
            report = await ImportCopy();
        }
        catch (SqliteException ex) when (ex.SqliteErrorCode == SQLITE_FULL)
        {
            report.StoreError = ex;
        }
        catch (Exception ex)
        {
            report.Add(DiveLogExternalDatabaseUtil.ERROR_IMPORT_DATABASE, "", ex);
        }

        if (copy is not null && report.Exceptions.Count == 0) FileImportSanitizer.RemoveFileIfExisting(copy);
        return report;

        async Task<ImportDiveLogLogDataReport> ImportCopy()
        {
            try
            {
                await FileImportSanitizer.SanitizeCorvaneCloudDB(copy, stop.Token);
                using var target = new DataService(databasePath);
                var imported = await DiveLogExternalDatabaseUtil.ImportCvcDatabaseAsync(
                    copy,
                    target,
                    (done, total) => progress.Report(LocalizeHelper.Format("file/f_loading_dive_of_0_1", done, total), total == 0 ? 0 : (double)done / total),
                    stop.Token);
                await localCache.ReloadDivesAsync(imported.IdsImported, InvalidateEvent.ChangeSources.Local);
                return imported;
            }
            catch (OperationCanceledException)
            {
                return new() { UserCancelled = true };
            }
        }
    }

    /// <summary>Asks the diver where to, and copies the file there.</summary>
    /// <param name="deleteFile">The file was made for this: it goes in any case.</param>
    public static async Task SaveFile(string filePath, string title, string extension, bool deleteFile)
    {
        try
        {
            var target = await CVCFileBrowser.SaveFilePanelAsync(title, Path.Combine(FileUtil.LastSavedPath, Path.GetFileName(filePath)), [extension]);
            if (!target.IsCanceled) await Task.Run(() => WholeFile.Replace(target.Path, beside => File.Copy(filePath, beside)));
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            await CommonFileDialogues.ShowErrorException(filePath, new IOException("file/export_unsuccessful", ex));
        }
        finally
        {
            if (deleteFile) File.Delete(filePath);
        }
    }

    /// <summary>
    /// Copies a folder with all that is in it, over what the target has already. Answers the files that are missing
    /// from the copy: one is enough for it to have failed.
    /// </summary>
    /// <param name="renameFile">Turns the target path of a file right in the folder into another one.</param>
    /// <param name="fallbackToMoveFile">Moves a file right in the folder that may not be copied.</param>
    public static IReadOnlyList<string> CopyDirectory(
        string sourceDirectory, string targetDirectory, Func<string, string>? renameFile = null, bool fallbackToMoveFile = false)
    {
        Directory.CreateDirectory(targetDirectory);
        var missing = new List<string>();
        foreach (var file in Directory.GetFiles(sourceDirectory))
        {
            var target = Path.Combine(targetDirectory, Path.GetFileName(file));
            if (renameFile is not null) target = renameFile(target);
            if (!TryTo("copy", file, () => File.Copy(file, target, overwrite: true), out var isForbidden)
                && !(isForbidden && fallbackToMoveFile && TryTo("move", file, () => File.Move(file, target, overwrite: true), out _)))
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
