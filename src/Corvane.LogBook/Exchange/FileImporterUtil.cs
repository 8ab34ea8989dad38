using Corvane.LogBook.Store;
using Corvane.LogBook.Uddf;

namespace Corvane.LogBook.Exchange;

/// <summary>Imports the files that a diver chose, behind a progress dialog.</summary>
internal static class FileImporterUtil
{
    /// <summary>
    /// Message of the exception for a file without dives. It is the key of a text, which the diver reads as the reason.
    /// </summary>
    public const string NoDives = "file/failed_to_parse_dive";

    /// <summary>
    /// How many files are imported in one step. Whatever else needs the log book, such as a closing window, waits for one step at most.
    /// </summary>
    private const int FilesAtOnce = 500;

    private const int LongestText = 2000;

    /// <summary>A file that cannot be imported does not stop the others.</summary>
    /// <param name="read">Gets the dives out of a file, on any thread.</param>
    /// <param name="newIds">Gets the dives that the log book didn't have. Those that are in it count as new.</param>
    public static async Task<FileImportReport> ImportFilesAsync(
        ILocalCache cache, IReadOnlyList<string> filePaths, Func<string, CancellationToken, IEnumerable<DeliveredLog>> read, HashSet<string> newIds, CancellationToken cancellation)
    {
        var (imports, begun) = (new List<LogImport<string>>(), 0);
        using var progress = MachinePorts.Dialogs.ShowProgress("file/importing_dives", Describe(filePaths[0]), canCancel: true, canHide: true);
        using var stop = CancellationTokenSource.CreateLinkedTokenSource(cancellation, progress.Cancelled);
        foreach (var files in filePaths.Chunk(FilesAtOnce))
        {
            if (stop.IsCancellationRequested || imports is [.., { StoreError: not null }]) break;
            imports.Add(await cache.UpsertLogDataAsync(files, Read, DiveOrigin.File, stop.Token));
        }

        var failures = imports.SelectMany(import => import.Failures).ToLookup(failure => failure.Error is OperationCanceledException);
        string[] ids = [.. imports.SelectMany(import => import.Ids).Distinct()];
        newIds.UnionWith(imports.SelectMany(import => import.NewIds));
        return new()
        {
            DiveIds = ids,
            NewDives = ids.Count(newIds.Contains),
            Failures = [.. failures[false]],
            CutLogs = [.. imports.SelectMany(import => import.CutLogs)],
            StoreError = imports is [.., var last] ? last.StoreError : null,
            IsCancelled = stop.IsCancellationRequested && (begun < filePaths.Count || failures.Contains(true) || imports.Exists(import => import.IsCancelled)),
        };

        IEnumerable<DeliveredLog> Read(string path)
        {
            var filesBefore = Interlocked.Increment(ref begun) - 1;
            progress.Report(Describe(path), (double)filesBefore / filePaths.Count);
            var hasDives = false;
            if (FileUtil.IsEmpty(path)) throw new InvalidDataException(NoDives);
            foreach (var log in read(path, stop.Token))
            {
                progress.Report(Describe(path), (filesBefore + log.ReadSoFar) / filePaths.Count);
                hasDives = true;
                yield return log;
            }

            if (!hasDives) throw new InvalidDataException(NoDives);
        }
    }

    /// <summary>One dialog tells how many dives came in, and names each file that did not, with the reason.</summary>
    public static Task ShowImportCompleteAlert(FileImportReport report)
    {
        var known = report.DiveIds.Count - report.NewDives;
        string?[] parts =
        [
            report.NewDives > 0 ? LocalizeHelper.Format("file/f_new_dives_0", report.NewDives) : null,
            known > 0 ? LocalizeHelper.Format("file/f_known_dives_0", known) : null,
            report.StoreError is { } obstacle ? LocalizeHelper.Format("file/f_import_stopped_0", WriteObstacle.Describe(obstacle)) : null,
            List("file/f_not_imported_0", DescribeFailures(report.Failures).Distinct()),
            List("file/f_unreadable_logs_0", report.UnreadableLogs.Select(DisplayText.OneLine)),
            List("file/f_cut_logs_0", report.CutLogs.Select(DisplayText.OneLine)),
            report.Failures.Any(failure => failure.Error is UnknownFileException) ? LocalizeHelper.Get("file/export_as_uddf") : null,
        ];
        var text = parts.Any(part => part is not null) ? string.Join("\n\n", parts.OfType<string>()) : LocalizeHelper.Get("file/no_new_dives");
        var title = report.IsCancelled || report.StoreError is not null ? "common/stopped"
            : report.NewDives > 0 ? "file/import_complete"
            : known > 0 ? "file/no_new_dives" : "file/nothing_imported";
        var hasFailed = report.StoreError is not null || report.Failures.Count > 0;
        var details =
            from error in report.Failures.Select(failure => failure.Error).Prepend(report.StoreError).OfType<Exception>()
            let message = CommonFileDialogues.Describe(error) is null ? error.Message : error.InnerException?.Message
            where message is not null
            select message;
        return MachinePorts.Dialogs.Show(new Alert(DisplayText.Escape(text), title, hasFailed ? AlertIcon.Error : AlertIcon.Info)
            .WithDetails(CommonFileDialogues.CapTextLength(string.Join('\n', details.Distinct()), LongestText)));
    }

    private static string? List(string term, IEnumerable<string> lines)
        => string.Join('\n', lines) is { Length: > 0 } list ? LocalizeHelper.Format(term, CommonFileDialogues.CapTextLength(list, LongestText)) : null;

    /// <summary>The reason for each file. If only some dives of a file are incomplete, it says how many.</summary>
    private static IEnumerable<string> DescribeFailures(IReadOnlyList<(string Path, Exception Error)> failures)
    {
        var kinds = failures.ToLookup(failure => failure.Error.Message == UDDFFormatErrors.ERROR_UDDF_XML_INVALID_DIVE_INFO_MISSING_COMPULSORY_DATA);
        return kinds[false].Select(failure => $"{DisplayText.OneLine(failure.Path)}: {ReasonOf(failure.Error)}")
            .Concat(kinds[true].CountBy(failure => failure.Path).Select(file => $"{DisplayText.OneLine(file.Key)}: {LocalizeHelper.Format("file/f_incomplete_dives_0", file.Value)}"));
    }

    internal static string ReasonOf(Exception error) => CommonFileDialogues.Describe(error)
        ?? LocalizeHelper.Get(error is UnauthorizedAccessException or (IOException and not EndOfStreamException) ? "file/cannot_be_read" : "file/log_damaged");

    private static string Describe(string path) => LocalizeHelper.Format("file/f_importing_0", DisplayText.EscapeName(path));
}
