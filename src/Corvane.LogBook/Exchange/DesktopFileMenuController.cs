using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Exchange;

/// <summary>What the File menu does, and whoever else imports files. It goes on when the menu closes.</summary>
public sealed class DesktopFileMenuController(ProfileController profileController, ILocalCache localCache, SelectionState selectionState)
{
    private static readonly string[] CorvaneImportExtensionsArray =
    [
        DiveLogFileExtensionConstants.SELECTIVE_LOG_EXTENSION,
        DiveLogFileExtensionConstants.UNCOMPRESSED_LEGACY_LOG_EXTENSION,
        DiveLogFileExtensionConstants.COMPRESSED_LEGACY_LOG_EXTENSION,
        DiveLogFileExtensionConstants.DIAGNOSTIC_LOG_EXTENSION,
    ];

    private readonly DiveDeleter _diveDeleter = new(localCache);

    public Task BrowseForCvlogzpFiles() => Guard(async () =>
    {
        var files = await CVCFileBrowser.OpenMultipleFilesAsync(FileUtil.LastSavedPath, "file/open_files", CorvaneImportExtensionsArray);
        if (!files.IsCanceled) await ImportLogFiles(files.Paths);
    });

    /// <summary>Files and folders that the diver dropped. A folder brings the log files in it.</summary>
    public Task ImportDropped(IEnumerable<string> paths) => Guard(() => ImportLogFiles([.. paths.SelectMany(FilesIn)]));

    public void OpenFileLocation() => MachinePorts.FileChoosers.Reveal(ProfileDirectory.GetCurrentDataPath());

    public Task DeleteDives() => _diveDeleter.ShowDeleteDialog();

    private static async Task<bool> ShowOverWritePromptAsync()
    {
        var prompt = new Alert("file/overwrite_dives", "file/data_overwrite", AlertIcon.Info, "common/ok", "common/cancel");
        return await MachinePorts.Dialogs.Show(prompt) == AlertAnswer.Affirmed;
    }

    private async Task ImportLogFiles(IReadOnlyList<string> paths)
    {
        if (paths.Count == 0 || !await ShowOverWritePromptAsync()) return;
        FileUtil.SetLastSavedPath(paths[0]);
        var report = await InSession(cancellation => FileImporterUtil.ImportFilesAsync(localCache, paths, ImportDiveUtil.ReadCvLogFile, cancellation));
        SelectNewest(report.DiveIds);
        foreach (var (path, error) in report.Failures) LogManager.Trace($"{path} was not imported: {error}", LogManager.LOGLEVEL.WARNING);
        if (report.Failures.Count > 0)
            await MachinePorts.Dialogs.Show(new Alert(string.Join('\n', report.Failures.Select(Describe).Distinct()), "common/error", AlertIcon.Error));
        await FileImporterUtil.ShowImportCompleteAlert(report);
    }

    private static string Describe((string Path, Exception Error) failure)
    {
        var path = DisplayText.Escape(failure.Path);
        return failure.Error.Message == FileImporterUtil.NoDives
            ? $"{LocalizeHelper.Get(FileImporterUtil.NoDives)} {path}"
            : $"File {path} error {LocalizeHelper.Format("file/f_show_export_error_alert_0", path)}";
    }

    /// <summary>Work on the open account's log book. When that closes first, nothing follows the work.</summary>
    private async Task<T> InSession<T>(Func<CancellationToken, Task<T>> work)
    {
        var session = profileController.Session ?? throw new InvalidOperationException("No log book is open.");
        T result = default!;
        await session.Run(async cancellation =>
        {
            result = await work(cancellation);
            cancellation.ThrowIfCancellationRequested();
        });
        return result;
    }

    private void SelectNewest(IReadOnlyCollection<string> diveIds)
    {
        if (localCache.GetDiveLogsByIds(diveIds).MaxBy(dive => dive.DiveLogHeader.Timestamp) is not { } newest) return;
        var id = DiveLogSerialNumberUtil.GetDiveID(newest);
        (selectionState.SelectionAnchorUid, selectionState.LastSelectedUid) = (id, id);
        selectionState.Select([id]);
    }

    private static IEnumerable<string> FilesIn(string path) => !Directory.Exists(path) ? [path] : Directory
        .EnumerateFiles(path, "*", new EnumerationOptions { RecurseSubdirectories = true })
        .Where(file => CorvaneImportExtensionsArray.Contains(Path.GetExtension(file).TrimStart('.'), StringComparer.OrdinalIgnoreCase))
        .Order(StringComparer.Ordinal);

    /// <summary>Nobody waits for what a menu starts, so a failure is shown here.</summary>
    private static async Task Guard(Func<Task> work)
    {
        try
        {
            await work();
        }
        catch (OperationCanceledException)
        {
            // The log book was closed.
        }
        catch (Exception ex)
        {
            await ApplicationDialogues.ShowErrorException(ex);
        }
    }
}
