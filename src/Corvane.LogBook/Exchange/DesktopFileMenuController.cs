using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Exchange;

/// <summary>What the File menu does, and whoever else imports files. It goes on when the menu closes.</summary>
public sealed class DesktopFileMenuController(ProfileController profileController, ILocalCache localCache, SelectionState selectionState)
{
    private const string IMPORT_LAST_SAVED_CVCD_KEY = "ImportLastSavedCVCDpath";

    private static readonly string[] DatabaseExtensionsArray = ["db"];

    private static readonly string[] CorvaneImportExtensionsArray =
    [
        DiveLogFileExtensionConstants.SELECTIVE_LOG_EXTENSION,
        DiveLogFileExtensionConstants.UNCOMPRESSED_LEGACY_LOG_EXTENSION,
        DiveLogFileExtensionConstants.COMPRESSED_LEGACY_LOG_EXTENSION,
        DiveLogFileExtensionConstants.DIAGNOSTIC_LOG_EXTENSION,
    ];

    private readonly DiveDeleter _diveDeleter = new(localCache);

    /// <summary>All that another log book had has been taken in, not only its dives.</summary>
    public event Action? LogBookImported;

    public Task BrowseForCvlogzpFiles() => Guard(async () =>
    {
        var files = await CVCFileBrowser.OpenMultipleFilesAsync(FileUtil.LastSavedPath, "file/open_files", CorvaneImportExtensionsArray);
        if (!files.IsCanceled) await ImportFiles(files.Paths, ImportDiveUtil.ReadCvLogFile);
    });

    public Task BrowseForCorvaneDatabase() => Guard(async () =>
    {
        var lastFolder = FileUtil.GetDirectoryPathOnly(Preferences.GetText(IMPORT_LAST_SAVED_CVCD_KEY));
        var file = await CVCFileBrowser.OpenFilePanelAsync(lastFolder, "file/open_database", DatabaseExtensionsArray);
        if (file.IsCanceled) return;
        Preferences.SetText(IMPORT_LAST_SAVED_CVCD_KEY, file.Path);
        await ImportDatabaseFromPath(file.Path);
    });

    /// <summary>Files and folders that the diver dropped. A folder brings the log files in it.</summary>
    public Task ImportDropped(IEnumerable<string> paths) => Guard(async () =>
    {
        var files = await Task.Run(() => paths.SelectMany(FilesIn).ToLookup(path => HasExtension(path, DatabaseExtensionsArray)));
        if (files.Contains(false)) await ImportFiles([.. files[false]], ImportDiveUtil.ReadCvLogFile);
        foreach (var database in files[true]) await ImportDatabaseFromPath(database);
    });

    public void OpenFileLocation() => MachinePorts.FileChoosers.Reveal(ProfileDirectory.GetCurrentDataPath());

    public Task DeleteDives() => _diveDeleter.ShowDeleteDialog();

    private static async Task<bool> ShowOverWritePromptAsync()
    {
        var prompt = new Alert("file/overwrite_dives", "file/data_overwrite", AlertIcon.Info, "common/ok", "common/cancel");
        return await MachinePorts.Dialogs.Show(prompt) == AlertAnswer.Affirmed;
    }

    private async Task ImportFiles(IReadOnlyList<string> paths, Func<string, IEnumerable<DeliveredLog>> read)
    {
        if (!await ShowOverWritePromptAsync()) return;
        FileUtil.SetLastSavedPath(paths[0]);
        var report = await InSession((_, cancellation) => FileImporterUtil.ImportFilesAsync(localCache, paths, read, cancellation));
        selectionState.SelectNewest(localCache.GetDiveLogsByIds(report.DiveIds));
        if (report.Failures.Count > 0) await ShowFailures(report.Failures);
        await FileImporterUtil.ShowImportCompleteAlert(report);
    }

    private async Task ImportDatabaseFromPath(string path)
    {
        if (CorvaneDatabaseDescriminator.IsCorvaneDesktopDatabase(path)) await ImportFiles([path], ReadLegacyDatabase);
        else if (CorvaneDatabaseDescriminator.IsCorvaneCloudDatabase(path)) await ImportFunctionCorvaneCloudDatabase(path);
        else await CommonFileDialogues.ShowNotACorvaneDatabase();
    }

    private async Task ImportFunctionCorvaneCloudDatabase(string path)
    {
        if (!await ShowOverWritePromptAsync()) return;
        var report = await InSession((session, cancellation) => CommonFileController.ImportCorvaneCloudDb(path, session.DatabasePath, localCache, cancellation));
        LogBookImported.Raise();
        selectionState.SelectNewest(localCache.GetDiveLogsByIds(report.IdsImported));
        if (report.Exceptions is [var first, ..]) await CommonFileDialogues.ShowErrorException(path, first);
    }

    /// <summary>The log book of the maker's older desktop application.</summary>
    private static IEnumerable<DeliveredLog> ReadLegacyDatabase(string path)
    {
        using var desktop = new CorvaneDesktopDataService(path);
        var unreadable = new List<string>();
        foreach (var dive in desktop.GetCVDDiveLogs(unreadable)) yield return ImportDiveUtil.ReadDiveLog(dive);
        if (unreadable.Count > 0) throw new InvalidDataException($"Dives that cannot be read: {string.Join(", ", unreadable)}");
    }

    /// <summary>A line for each file, and behind a link the reasons.</summary>
    private static async Task ShowFailures(IReadOnlyList<(string Path, Exception Error)> failures)
    {
        foreach (var (path, error) in failures) LogManager.Trace($"{path} was not imported: {error}", LogManager.LOGLEVEL.WARNING);
        var lines = failures.Select(failure => failure.Error.Message == FileImporterUtil.NoDives
            ? $"{LocalizeHelper.Get(FileImporterUtil.NoDives)} {failure.Path}"
            : $"File {failure.Path} error {LocalizeHelper.Format("file/f_show_export_error_alert_0", failure.Path)}");
        var reasons = failures.Select(failure => failure.Error.Message).Where(message => message != FileImporterUtil.NoDives);
        await MachinePorts.Dialogs.Show(new Alert(DisplayText.Escape(Join(lines)), "common/error", AlertIcon.Error).WithDetails(Join(reasons)));

        static string Join(IEnumerable<string> lines) => CommonFileDialogues.CapTextLength(string.Join('\n', lines.Distinct()), 2000);
    }

    private static IEnumerable<string> FilesIn(string path) => !Directory.Exists(path) ? [path] : Directory
        .EnumerateFiles(path, "*", new EnumerationOptions { RecurseSubdirectories = true })
        .Where(file => HasExtension(file, CorvaneImportExtensionsArray))
        .Order(StringComparer.Ordinal);

    private static bool HasExtension(string path, string[] extensions)
        => extensions.Contains(Path.GetExtension(path).TrimStart('.'), StringComparer.OrdinalIgnoreCase);

    /// <summary>Work on the open account's log book. When that closes first, nothing follows the work.</summary>
    private async Task<T> InSession<T>(Func<AccountSession, CancellationToken, Task<T>> work)
    {
        var session = profileController.Session ?? throw new InvalidOperationException("No log book is open.");
        T result = default!;
        await session.Run(async cancellation =>
        {
            result = await work(session, cancellation);
            cancellation.ThrowIfCancellationRequested();
        });
        return result;
    }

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
