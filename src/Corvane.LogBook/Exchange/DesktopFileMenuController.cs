using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.DiveSites;
using Corvane.LogBook.Store;
using Corvane.LogBook.Uddf;

namespace Corvane.LogBook.Exchange;

/// <summary>Imports, exports and deletes dives, mostly for the File menu. The work goes on when the menu closes.</summary>
public sealed partial class DesktopFileMenuController(
    ProfileController profileController, ILocalCache localCache, SelectionState selectionState, DiveSiteRepository diveSites, KnownDiveComputers diveComputers)
{
    private const string IMPORT_LAST_SAVED_CVCD_KEY = "ImportLastSavedCVCDpath";
    private const string FIRST_TIME_INSTALLING_KEY = "CloudDesktopFirstInstall";

    private static readonly string[] DatabaseExtensionsArray = ["db"];

    /// <summary>An exported account is an archive. Whoever chooses it is told to unpack it.</summary>
    private static readonly string[] LogBookExtensions = [.. DatabaseExtensionsArray, "zip"];

    private static readonly string[] CorvaneImportExtensionsArray =
    [
        DiveLogFileExtensionConstants.SELECTIVE_LOG_EXTENSION,
        DiveLogFileExtensionConstants.UNCOMPRESSED_LEGACY_LOG_EXTENSION,
        DiveLogFileExtensionConstants.COMPRESSED_LEGACY_LOG_EXTENSION,
        DiveLogFileExtensionConstants.DIAGNOSTIC_LOG_EXTENSION,
    ];

    private static readonly string[] XmlExtensions = ["xml"];
    private static readonly string[] UDDFExtentions = ["uddf", .. XmlExtensions];
    private static readonly string[] JsonExtensions = ["json"];
    private static readonly string[] DiveFileExtensions = [.. CorvaneImportExtensionsArray, .. UDDFExtentions, .. JsonExtensions];
    private static readonly string[] ExtensionsWithoutNotes = [.. CorvaneImportExtensionsArray, .. UDDFExtentions, .. DatabaseExtensionsArray];

    private readonly DiveDeleter _diveDeleter = new(localCache, selectionState);

    /// <summary>The diver has deleted dives.</summary>
    public event Action? DivesDeleted;

    private AccountSession Session => profileController.Session ?? throw new InvalidOperationException("No log book is open.");

    /// <summary>Imports dives from files that the diver chooses, of every kind.</summary>
    public Task BrowseForFiles() => Guard(async () =>
    {
        var files = await CVCFileBrowser.OpenMultipleFilesAsync(FileUtil.LastSavedPath, "file/open_files", [.. DiveFileExtensions, .. LogBookExtensions], "dive_list/dives");
        if (!files.IsCanceled) await ImportDropped(files.Paths);
    });

    public Task BrowseForCorvaneDatabase() => Guard(async () =>
    {
        var lastFolder = FileUtil.GetDirectoryPathOnly(Preferences.GetText(IMPORT_LAST_SAVED_CVCD_KEY, LegacyDesktop.GetDatabasePath() ?? ""));
        var file = await CVCFileBrowser.OpenFilePanelAsync(lastFolder, "file/open_database", LogBookExtensions, "file/log_books");
        if (file.IsCanceled) return;
        Preferences.SetText(IMPORT_LAST_SAVED_CVCD_KEY, file.Path);
        await ImportDropped([file.Path]);
    });

    /// <summary>
    /// Imports the files and folders that the diver dropped. Of a folder only the files with dives count, and the log books of accounts.
    /// </summary>
    public Task ImportDropped(IEnumerable<string> paths) => Guard(async () =>
    {
        var found = await Task.Run(() => DroppedFiles.Find(paths, path => Path.GetFileName(path) == ProfileDirectory.DATABASE_FILE_NAME || HasDives(path))
            .Select(FindLogBook).Distinct().ToList());
        var files = found.ToLookup(path => DroppedFiles.HasExtension(path, DatabaseExtensionsArray));
        if (files.Count == 0) await MachinePorts.Dialogs.Show(new Alert("file/no_log_files", "file/nothing_imported"));
        if (files.Contains(false)) await ImportFiles([.. files[false]], ReadFile);
        foreach (var database in files[true]) await ImportDatabaseFromPath(database, isOneOfSeveral: files[true].Count() > 1);
    });

    /// <summary>Asks for another account, and copies its dives into this one. The open log book stays open.</summary>
    public Task ImportLocalAccountFrom(UserAccount account) => Guard(async () =>
    {
        const string Title = "profile/import_known_account";
        UserAccount[] others = [.. profileController.UserAccounts.KnownAccounts.Values.Where(other => other != account)];
        // A log book whose dives can't be counted may have some all the same.
        others = await Task.Run(() => others.Where(other => UserAccountFunctions.GetLocalDiveCount(other) != 0).ToArray());
        if (others.Length == 0) await MachinePorts.Dialogs.Show(new Alert("profile/no_dives_to_copy", Title));
        if (others.Length == 0 || await ProfileDialogues.ShowAccountSelectionDialogue(others, Title) is not { } source) return;
        var (path, name) = (source.Config.DatabaseFilePath, source.Config.DisplayName ?? source.Username);
        if (profileController.Session?.Account == account) await ImportLogBook(path, name);
        else if (await LogBookImport.ShowErrors(name, await LogBookImport.ImportIntoClosed(path, account.Config.DatabaseFilePath, diveSites)) is { } imported)
            await FileImporterUtil.ShowImportCompleteAlert(imported);
    });

    /// <summary>
    /// Offers the dives of the maker's older desktop application, only once in each installation. To be called when an account's dives
    /// have been read.
    /// </summary>
    public void ImportCVLegacyDesktop()
    {
        if (Preferences.Has(FIRST_TIME_INSTALLING_KEY) || profileController.Session is null) return;
        Preferences.SetInt(FIRST_TIME_INSTALLING_KEY, 1);
        if (LegacyDesktop.GetDatabasePath() is not null) DialogManagerTool.Add(CheckForCorvaneDesktopFiles, QueuePriority.Medium);
    }

    /// <summary>Offers the dives of the maker's older desktop application, and says so when it has none.</summary>
    public Task CheckForCorvaneDesktopFiles() => Guard(async () =>
    {
        const string Title = "file/desktop_database_detection";
        if (LegacyDesktop.GetDatabasePath() is not { } path)
        {
            await MachinePorts.Dialogs.Show(new Alert("file/no_corvane_desktop_dives", Title));
            return;
        }

        var offer = new Alert("file/detected_corvane_desktop_dives", Title, AlertIcon.Info, "common/ok", "common/cancel");
        if (await MachinePorts.Dialogs.Show(offer) == AlertAnswer.Affirmed) await Import([path], ReadLegacyDatabase);
    });

    public void OpenFileLocation() => MachinePorts.FileChoosers.Reveal(ProfileDirectory.GetCurrentDataPath());

    public Task DeleteDives()
    {
        _diveDeleter.SetConfirmAction(DivesDeleted);
        return _diveDeleter.ShowDeleteDialog(profileController.Session?.Cancellation ?? default);
    }

    /// <summary>
    /// Asks whether to import, and tells the diver that dives already in the log book keep their notes. An empty log book needs no
    /// question.
    /// </summary>
    /// <param name="logBook">The path of one among several log books, which may be those of other divers: the diver is asked about each.</param>
    private async Task<bool> ShowOverWritePromptAsync(string? logBook = null)
    {
        if (logBook is null && !localCache.IsLoading && localCache.GetDiveLogList().Count == 0) return true;
        var text = logBook is null ? "file/overwrite_dives" : $"{LocalizeHelper.Get("file/overwrite_dives")}\n\n{DisplayText.EscapeName(logBook)}";
        var prompt = new Alert(text, "file/data_overwrite", AlertIcon.Info, "common/ok", "common/cancel");
        return await MachinePorts.Dialogs.Show(prompt) == AlertAnswer.Affirmed;
    }

    /// <param name="countedAs">Where the dives come from, for the usage statistics.</param>
    private async Task ImportFiles(IReadOnlyList<string> paths, Func<string, CancellationToken, IEnumerable<DeliveredLog>> read, string countedAs = "")
    {
        // JSON files are this application's own and bring their notes along, so the prompt would be wrong for them. Unknown files bring nothing.
        if (paths.Any(path => DroppedFiles.HasExtension(path, ExtensionsWithoutNotes)) && !await ShowOverWritePromptAsync()) return;
        FileUtil.SetLastSavedPath(paths[0]);
        MachinePorts.Usage.RegisterUserEvent(UserActions.UA_Import, countedAs);
        await Import(paths, read);
    }

    private async Task Import(IReadOnlyList<string> paths, Func<string, CancellationToken, IEnumerable<DeliveredLog>> read)
    {
        // It may have to begin anew, and then knows some already.
        var newIds = new HashSet<string>();
        await ShowImported(await TakeIn((_, cancellation) => FileImporterUtil.ImportFilesAsync(localCache, paths, read, newIds, cancellation)));
    }

    private async Task ImportDatabaseFromPath(string path, bool isOneOfSeveral = false)
    {
        var isOfAccount = Path.GetFileName(path) == ProfileDirectory.DATABASE_FILE_NAME;
        // From a broken disk there may come no more than its name, and its backups.
        if (FileUtil.IsEmpty(path) && !(isOfAccount && DatabaseBackupUtil.GetBackups(path).Length > 0))
        {
            await CommonFileDialogues.ShowNotACorvaneDatabase();
            return;
        }

        using var readable = await Task.Run(() => new ReadableDatabase(path));
        var readablePath = readable.DatabasePath;
        if (CorvaneDatabaseDescriminator.HasFormulas(readablePath)) await CommonFileDialogues.ShowErrorException(path, new InvalidDataException("file/has_formulas"));
        else if (CorvaneDatabaseDescriminator.IsCorvaneDesktopDatabase(readablePath)) await ImportFiles([path], (_, cancellation) => ReadLegacyDatabase(readablePath, cancellation), "CorvaneDesktop");
        else if (CorvaneDatabaseDescriminator.IsCorvaneCloudDatabase(readablePath) || isOfAccount) await ImportFunctionCorvaneCloudDatabase(path, readablePath, isOneOfSeveral);
        else await CommonFileDialogues.ShowNotACorvaneDatabase();
    }

    private async Task ImportFunctionCorvaneCloudDatabase(string path, string readablePath, bool isOneOfSeveral)
    {
        if (!await ShowOverWritePromptAsync(isOneOfSeveral ? path : null)) return;
        MachinePorts.Usage.RegisterUserEvent(UserActions.UA_Import, "CorvaneCloud");
        await ImportLogBook(path, path, readablePath);
    }

    /// <param name="name">What the diver knows the log book by: its path, or the name of an account.</param>
    /// <param name="readablePath">What is read in its place, if it can't be read itself.</param>
    private async Task ImportLogBook(string path, string name, string? readablePath = null)
    {
        var report = await TakeIn((session, cancellation) => LogBookImport.ImportCorvaneCloudDb(path, session.DatabasePath, diveSites, localCache, cancellation, readablePath));
        await diveComputers.TakeInImported();
        if (await LogBookImport.ShowErrors(name, report) is { } imported) await ShowImported(imported);
    }

    private async Task ShowImported(FileImportReport report)
    {
        foreach (var (path, error) in report.Failures) LogManager.Trace($"{path} was not imported: {error}", LogManager.LOGLEVEL.WARNING);
        await FileImporterUtil.ShowImportCompleteAlert(report);
    }

    /// <summary>Beside the log book of an account lie its dive sites, and its latest download as a file. Who brings these means the log book.</summary>
    private static string FindLogBook(string path)
        => Path.GetFileName(path) is DiveLogByteDecompression.RecentLogFileName or DiveSiteDBFactory.DiveSiteDatabaseName
            && Path.Combine(Path.GetDirectoryName(path)!, ProfileDirectory.DATABASE_FILE_NAME) is var logBook && File.Exists(logBook) ? logBook : path;

    /// <summary>Whether the file is of a kind that has dives. An XML or JSON file is opened to see, as it may hold anything.</summary>
    private static bool HasDives(string path)
        => DroppedFiles.HasExtension(path, XmlExtensions) ? !FileUtil.IsEmpty(path) && UddfReader.IsDocument(path)
            : DroppedFiles.HasExtension(path, JsonExtensions) ? !FileUtil.IsEmpty(path) && JSONImporter.IsDive(path)
            : DroppedFiles.HasExtension(path, DiveFileExtensions);

    /// <summary>The extension says what kind of file it is.</summary>
    private static IEnumerable<DeliveredLog> ReadFile(string path, CancellationToken cancellation)
        => DroppedFiles.HasExtension(path, ["zip"]) ? throw new InvalidDataException("file/packed")
            : !HasDives(path) ? throw new UnknownFileException()
            : DroppedFiles.HasExtension(path, UDDFExtentions) ? ImportDiveUtil.ReadUDDF(path, cancellation)
            : DroppedFiles.HasExtension(path, JsonExtensions) ? JSONImporter.ImportDives(path)
            : ImportDiveUtil.ReadCvLogFile(path);

    /// <summary>Reads the log book of the maker's older desktop application.</summary>
    private static IEnumerable<DeliveredLog> ReadLegacyDatabase(string path, CancellationToken cancellation)
    {
        using var desktop = new CorvaneDesktopDataService(path, cancellation);
        var unreadable = new List<string>();
        foreach (var dive in desktop.GetCVDDiveLogs(unreadable)) yield return ImportDiveUtil.ReadDiveLog(dive);
        if (unreadable.Count == 0) yield break;
        LogManager.Trace($"Dives that cannot be read: {string.Join(", ", unreadable)}", LogManager.LOGLEVEL.WARNING);
        throw new InvalidDataException("file/some_dives_unreadable");
    }

    /// <summary>
    /// Brings dives into the open log book. The diver then sees the newest. If another program replaces the log book meanwhile, all of them
    /// have to come into the new one.
    /// </summary>
    private async Task<T> TakeIn<T>(Func<AccountSession, CancellationToken, Task<T>> import)
    {
        using var dives = new AwaitedDives(selectionState, localCache);
        while (true)
        {
            var session = Session;
            try
            {
                var result = await In(session, cancellation => import(session, cancellation));
                if (!await profileController.HasToBeginAnew(session)) return result;
            }
            catch (OperationCanceledException) when (session.Cancellation.IsCancellationRequested)
            {
                if (!await profileController.HasToBeginAnew(session)) throw;
            }
        }
    }

    /// <summary>Works on an account's log book. Throws if that is closed meanwhile, so that nothing follows the work.</summary>
    private static async Task<T> In<T>(AccountSession session, Func<CancellationToken, Task<T>> work)
    {
        T result = default!;
        await session.Run(async cancellation =>
        {
            result = await work(cancellation);
            cancellation.ThrowIfCancellationRequested();
        });
        return result;
    }

    private static Task Guard(Func<Task> work) => ApplicationDialogues.Guard(work);
}
