using Corvane.LogBook.Store;

namespace Corvane.LogBook.Exchange;

/// <summary>Imports the files that a diver chose, behind a progress dialog.</summary>
internal static class FileImporterUtil
{
    /// <summary>The message of the failure of a file without dives.</summary>
    public const string NoDives = "file/failed_to_parse_dive";

    /// <summary>Others who work with the log book, such as a closing window, wait for so many files at most.</summary>
    private const int FilesAtOnce = 500;

    /// <summary>A file that cannot be imported does not stop the others.</summary>
    /// <param name="read">Gets the dives out of a file, on any thread.</param>
    public static async Task<FileImportReport> ImportFilesAsync(
        ILocalCache cache, IReadOnlyList<string> filePaths, Func<string, IEnumerable<DeliveredLog>> read, CancellationToken cancellation)
    {
        var (ids, failures, begun) = (new List<string>(), new List<(string, Exception)>(), 0);
        using var progress = MachinePorts.Dialogs.ShowProgress("file/importing_dives", Describe(filePaths[0]), canCancel: true, canHide: true);
        using var stop = CancellationTokenSource.CreateLinkedTokenSource(cancellation, progress.Cancelled);
        foreach (var files in filePaths.Chunk(FilesAtOnce).TakeWhile(_ => !stop.IsCancellationRequested))
        {
            var import = await cache.UpsertLogDataAsync(files, Read, stop.Token);
            ids.AddRange(import.Ids);
            failures.AddRange(import.Failures);
        }

        return new([.. ids.Distinct()], failures, filePaths.Count, begun < filePaths.Count);

        IEnumerable<DeliveredLog> Read(string path)
        {
            progress.Report(Describe(path), (double)Interlocked.Increment(ref begun) / filePaths.Count);
            var hasDives = false;
            foreach (var log in read(path))
            {
                hasDives = true;
                yield return log;
            }

            if (!hasDives) throw new InvalidDataException(NoDives);
        }
    }

    /// <summary>Counts dives, not files: a file may hold several.</summary>
    public static Task ShowImportCompleteAlert(FileImportReport report) => MachinePorts.Dialogs.Show(new Alert(
        LocalizeHelper.Format("file/f_imported_dives_count_label_0_1", report.DiveIds.Count, report.TotalFiles),
        report.IsCancelled ? "common/stopped" : "file/import_complete"));

    private static string Describe(string path) => LocalizeHelper.Format("file/f_importing_0", DisplayText.Escape(path));
}
