using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.DiveSites;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Exchange;

// Exports of dives and of whole log books.
public sealed partial class DesktopFileMenuController
{
    private readonly ExportFormatGetter _formats = new();

    /// <summary>
    /// Whether dives can move to the successor of this application: the maker must allow it, and the cloud must know the account.
    /// </summary>
    public bool CanHandOverDives => NewAppSupport.EnableExport && !string.IsNullOrEmpty(profileController.Session?.IdentityId);

    /// <summary>Whether a selected dive was made with the partner's system.</summary>
    public bool HasSelectedAveloDive => localCache.GetDiveLogsByIds(selectionState.SelectedDives).Any(DiveLogModeUtils.IsAveloDive);

    /// <summary>Exports the selected dives.</summary>
    public Task ExportAs(ExportFormat format) => Guard(async () =>
    {
        if (format == ExportFormat.DiveCorvane)
        {
            await DiveCorvaneExport.ExportSelectedToDiveCorvane(Session, selectionState.SelectedDives);
            return;
        }

        var (session, dives) = (Session, localCache.GetDiveLogsByIds(selectionState.SelectedDives));
        if (dives.Count == 0)
        {
            await CommonFileDialogues.ShowNoDivesSelected();
            return;
        }

        MachinePorts.Usage.RegisterUserEvent(UserActions.UA_Export, $"{format}");
        var exporter = _formats.GetExporterForFileType(format) ?? throw new NotSupportedException($"{format} is no file.");
        await exporter.PreFileBrowserDialogue(session, dives, () => ExportFiles(format, exporter, session, dives));
    });

    /// <summary>Saves the whole log book as a file.</summary>
    public Task ExportAsDB() => Guard(() => ExportLogBook(diveIds: null));

    /// <summary>Saves the whole log book of any account as a file, whether it is open or not.</summary>
    public async Task ExportDatabaseOf(UserAccount account)
    {
        await localCache.FlushAsync();
        await AccountExport.ExportDatabase(account, path => DiveDBExporter.Export(account.Config.DatabaseFilePath, diveSites, path, diveIds: null));
    }

    /// <summary>Saves all files of any account, whether it is open or not.</summary>
    public async Task ExportFilesOf(UserAccount account)
    {
        await localCache.FlushAsync();
        await AccountExport.BackupAccount(account);
    }

    /// <summary>Saves the selected dives as a log book of their own.</summary>
    public Task ExportSelectedDivesAsDB() => Guard(() => selectionState.SelectedDives.Count == 0
        ? CommonFileDialogues.ShowNoDivesSelected()
        : ExportLogBook(selectionState.SelectedDives));

    internal void AddFormat(ExportFormat format, IDiveExport exporter) => _formats.Add(format, exporter);

    private static async Task ExportFiles(ExportFormat format, IDiveExport exporter, AccountSession session, IReadOnlyList<DiveLog> dives)
    {
        if (await ExportTarget.Choose(dives, exporter.Extensions, isFolder: dives.Count > 1) is not { } target) return;
        ExportReport? report = null;
        // If the diver opens another account meanwhile, the export stops, and the report says how far it came.
        await session.Run(async cancellation =>
        {
            Settings.KeepUnits();
            using var progress = MachinePorts.Dialogs.ShowProgress("file/export", "file/export_individual_dive_please_wait", canCancel: true, canHide: true);
            using var stop = CancellationTokenSource.CreateLinkedTokenSource(cancellation, progress.Cancelled);
            var export = new DiveFileExporter(format, exporter, dives, target, Report, stop.Token);
            report = await Task.Run(() => export.Export(session.DatabasePath), CancellationToken.None);

            void Report(int number, string name) => progress.Report($"{number}/{dives.Count} - {DisplayText.EscapeName(name)}", (double)number / dives.Count);
        });
        await ExporterDialogues.ShowExportReport(report!);
    }

    private async Task ExportLogBook(IReadOnlyList<string>? diveIds)
    {
        var session = Session;
        if (await DiveDBExporter.ChooseFile(session.Account, diveIds?.Count) is not { } path) return;
        try
        {
            await session.Run(async _ =>
            {
                using var progress = MachinePorts.Dialogs.ShowProgress("file/export", "file/wait_while_export_database", canCancel: false, canHide: true);
                await localCache.FlushAsync();
                await DiveDBExporter.Export(session.DatabasePath, diveSites, path, diveIds);
            });
            await CommonFileDialogues.ShowExportComplete(path);
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException or SqliteException)
        {
            await ExporterDialogues.ShowExportError(ex);
        }
    }
}
