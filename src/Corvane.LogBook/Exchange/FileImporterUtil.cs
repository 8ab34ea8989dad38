using Corvane.LogBook.Store;

namespace Corvane.LogBook.Exchange;

/// <summary>Imports the files that a diver chose, one after the other, behind a progress dialog.</summary>
public static class FileImporterUtil
{
    /// <summary>A file that cannot be imported does not stop the others.</summary>
    /// <param name="importAction">Imports one file and answers the ids of its dives.</param>
    public static async Task<FileImportReport> ImportFilesAsync(
        ILocalCache cache, IReadOnlyList<string> filePaths, Func<string, Task<IReadOnlyList<string>>> importAction)
    {
        var report = new FileImportReport(filePaths.Count);
        using var progress = MachinePorts.Dialogs.ShowProgress("file/importing_dives", "", canCancel: true, canHide: true);
        foreach (var (i, path) in filePaths.Index())
        {
            if (progress.Cancelled.IsCancellationRequested) return report with { IsCancelled = true };
            progress.Report(LocalizeHelper.Format("file/f_importing_0", DisplayText.Escape(path)), (double)i / filePaths.Count);
            try
            {
                var ids = await importAction(path);
                if (ids.Count == 0) report.Failures.Add((path, null));
                else await cache.ReloadDivesAsync(ids, InvalidateEvent.ChangeSources.Local);
                report.DiveIds.AddRange(ids);
            }
            catch (Exception ex)
            {
                LogManager.Trace($"{path} was not imported: {ex}", LogManager.LOGLEVEL.WARNING);
                report.Failures.Add((path, ex));
            }
        }

        return report;
    }

    /// <summary>Dives, not files: a file may hold several.</summary>
    public static Task ShowImportCompleteAlert(FileImportReport report) => MachinePorts.Dialogs.Show(new Alert(
        LocalizeHelper.Format("file/f_imported_dives_count_label_0_1", report.DiveIds.Distinct().Count(), report.TotalFiles),
        report.IsCancelled ? "common/stopped" : "file/import_complete"));
}
