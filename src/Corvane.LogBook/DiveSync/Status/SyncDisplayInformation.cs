/*
 * Turns the progress reports of a running sync into the line the diver reads, and sums up a
 * finished stretch of work for the log. The first takes a report's raw text, looks for known
 * markers in it and puts a translated term in its place, with a percentage where one can be had.
 * The second reads the change reports and start times from the run's context. Neither keeps state
 * between calls.
 */
using System.Globalization;

namespace Corvane.LogBook.DiveSync;

/// <summary>What the screens say while a sync works.</summary>
public static class SyncDisplayInformation
{
    /// <summary>Which part of the work a report is about, and the term for it. Of several that fit the last one counts.</summary>
    private static readonly (string Marker, string Term)[] Phases =
    [
        (ProgressEvent.SYNC_UPGRADE, "sync/upgrading"),
        (ProgressEvent.DATA_SERVICE, "sync/writing"),
        (ProgressEvent.CACHE_INSERT, "sync/inserting"),
        (ProgressEvent.CACHE_UPDATE, "sync/updating"),
        (ProgressEvent.CLOUDSYNC_SEND, "sync/sending"),
        (ProgressEvent.CLOUDSYNC_RECEIVE, "sync/downloading"),
        (ProgressEvent.SYNC_DELETE, "sync/checking_journal"),
        (ProgressEvent.SYNC_ITEM, "sync/syncing"),
        (ProgressEvent.FINISHING, "sync/almost_done"),
    ];

    /// <summary>
    /// A report that fits no marker is shown with its own text, untranslated.
    /// </summary>
    public static string InterpretProgressTextToFlavourText(ProgressEvent progress)
    {
        var text = progress.ProgressText;
        foreach (var (marker, term) in Phases)
        {
            // Text with "get" in it, in any case, also counts as downloading, unless a later row
            // fits too.
            var isThis = progress.ProgressText.Contains(marker, StringComparison.Ordinal)
                || (term == "sync/downloading" && progress.ProgressText.Contains("GET", StringComparison.OrdinalIgnoreCase));
            if (isThis) text = LocalizeHelper.Get(term);
        }

        // Without a positive total there is no percentage, which also avoids dividing by zero. The
        // cast cuts the fraction off, so 2 of 3 shows as 66%.
        return progress.denominator > 0
            ? string.Create(CultureInfo.CurrentCulture, $"{text} [{(int)(progress.numerator * 100 / progress.denominator)}%]")
            : text;
    }

    /// <summary>Writes into the log what a run has moved and how long it took.</summary>
    internal static void DebugLogSyncMetrics(SyncProcessContext context)
    {
        // The earliest time stands for a run whose clock was not started; a duration counted from
        // it would be some two thousand years.
        if (context.EntireProcessTimeLog.Start == DateTime.MinValue)
        {
            LogManager.Trace("Start not set. Can't print metrics", LogManager.LOGLEVEL.ERROR);
            return;
        }

        // Read once, so that both durations below end at the same moment.
        var now = MachinePorts.Clock.GetUtcNow().UtcDateTime;
        var (local, remote) = (context.SyncV3Result.LocalChangeReport, context.SyncV3Result.RemoteChangeReport);
        LogManager.Trace(
            $"""
            LogSyncMetrics
            Local Changes:
            {DescribeChanges(local)}
            Remote Changes:
            {DescribeChanges(remote)}
               Deletes failure reason:  [{remote.DeletesFailureReason}]
            Sync took {now - context.EntireProcessTimeLog.Start}
            New Portion took {now - context.SyncProcessTimeLog.Start}
            """,
            LogManager.LOGLEVEL.GENERAL);
    }

    /// <summary>
    /// A list that was not set prints as nothing, one that is empty as 0, so the log tells the two
    /// apart.
    /// </summary>
    private static string DescribeChanges(SyncV3Report report) =>
        $"""
           Dive Logs Changed:   {report.DiveLogsChanged?.Count}
           Details Changed:     {report.DetailsChanged?.Count}
           Deletes Changed:     {report.DeletesChanged?.Count}
           LogData Changed:     {report.LogDataChanged?.Count}
           Dlog failure reason: [{report.DiveLogFailureReason}]
           Details failure reason:  [{report.DetailsFailureReason}]
        """;
}
