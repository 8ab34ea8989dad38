/*
 * Sends dive logs, details, deletions and raw logs to the cloud and reports what became of them.
 * AlterCloud starts the four uploads before it awaits the first, then gathers their answers into
 * one report and adds unprocessed ids to the context. Dive logs and raw logs are read from the
 * store by callbacks, and Note collects the ids that gave nothing, so the report can be built only
 * after the uploads have ended.
 */
using System.Collections.Concurrent;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveSync;

/// <summary>Brings to the cloud what a run has found that it lacks. The four kinds go at once, and one that fails stops no other.</summary>
internal static class V4SyncAlterCloud
{
    private const int RawLogsPerUpload = 20;

    /// <param name="cloud">Its tokens go with the uploads: the cloud refuses them when it has heard from others since.</param>
    /// <returns>What was sent, and what failed. A dive that cannot be read is in neither, nor is a record that is too large.</returns>
    public static async Task<RemoteSyncV3Report> AlterCloud(
        SyncProcessContext context, CloudListing cloud, Action<ProgressEvent> progress, CancellationToken cancellation)
    {
        SyncDiagnosticUtil.Log("\n\n------------------------\nAlterCloud\n---------------------------", context);
        context.ProgressProviderState = ProgressProviderState.UPLOAD_DATA;
        Tell(0);
        var store = context.DataService;
        var (diveLogs, deletes) = (context.ToUploadResource.DiveLogMetas ?? [], context.ToUploadResource.DeletesMetas ?? []);
        // Records and details come as pairs and are handed on as two lists in the same order. The
        // report uses these records and not the planned ones, so details that the store did not
        // return are not listed as sent.
        var details = await store.GetDetailsToSendAsync([.. (context.ToUploadResource.DetailsMetas ?? []).Select(record => record.Id)]);
        SyncV3Metadata[] detailRecords = [.. details.Select(one => one.Record)];
        // The callbacks add to these while the uploads run side by side, hence the concurrent
        // bags.
        var (unsentDives, unsentLogs) = (new ConcurrentBag<string>(), new ConcurrentBag<string>());
        Tell(0.2f);

        var diveLogUpload = context.CloudService.SetDiveLogsAsync(cloud.DiveLogToken, diveLogs, id => Note(id, store.GetDiveToSend(id), unsentDives), cancellation);
        var detailsUpload = context.CloudService.SetDiveLogDetailsAsync(cloud.DetailsToken, detailRecords, [.. details.Select(one => one.Details)], cancellation);
        var deleteUpload = context.CloudService.SetDeletesAsync(
            cloud.DeleteToken, deletes, [.. deletes.Select(deletion => new DeletedLogs { DiveID = deletion.Id, DeletedAsOf = deletion.LastModifiedServerTime })], cancellation);
        var logUpload = context.RawLogs.PutLogData(
            [.. context.LogDataListToUpload.Select(log => log.log_id)], id => Note(id, ReadRawLog(context, id), unsentLogs), RawLogsPerUpload, cancellation: cancellation);
        Tell(0.3f);

        var deleteResult = await Finish(deleteUpload, "AlterCloud.UploadLogDeletes", 0.4f);
        var diveLogResult = await Finish(diveLogUpload, "AlterCloud.UploadDiveLogs", 0.5f);
        var detailsResult = await Finish(detailsUpload, "AlterCloud.UploadDetails", 0.6f);
        var logAnswers = await Finish(logUpload, "AlterCloud.UploadLogData", 0.7f);
        // An unprocessed id keeps UserSyncPersistentState.Complete from clearing the count of
        // unfinished syncs. Records that are too large are taken out here, or they would leave
        // further runs owed.
        foreach (var result in new SetResult[] { diveLogResult, detailsResult, deleteResult })
            context.UnprocessedIds.AddRange((result.UnprocessedIds ?? []).Except(result.TooLargeIds));
        string[] tooLargeLogs = [.. logAnswers.Select(answer => answer.TooLargeId).OfType<string>()];
        foreach (var id in diveLogResult.TooLargeIds.Union(detailsResult.TooLargeIds).Union(tooLargeLogs))
            SyncDiagnosticUtil.Log($"The dive {id} is too large for the cloud, in part or as a whole.", context);
        Tell(1);
        // With five dives planned, one unreadable and one too large, DiveLogsChanged holds three.
        // A raw log that is too large gives no failure reason, even if its answer has an error
        // code.
        return new()
        {
            DiveLogFailureReason = diveLogResult.Failure,
            DetailsFailureReason = detailsResult.Failure,
            DeletesFailureReason = deleteResult.Failure,
            LogDataFailureReason = logAnswers.Where(answer => answer is { ErrorCode: not 0, TooLargeId: null })
                .Select(answer => new SyncFailureReason(answer.ErrorCode, answer.ErrorMessage)).FirstOrDefault(),
            DiveLogsChanged = [.. diveLogs.ExceptBy(unsentDives.Concat(diveLogResult.TooLargeIds), record => record.Id)],
            DetailsChanged = [.. detailRecords.ExceptBy(detailsResult.TooLargeIds, record => record.Id)],
            DeletesChanged = deletes,
            LogDataChanged = [.. context.LogDataListToUpload.ExceptBy(unsentLogs.Concat(tooLargeLogs), log => log.log_id)],
        };

        void Tell(float done) => progress(new(ProgressEvent.CLOUDSYNC_SEND, done, 1));

        async Task<T> Finish<T>(Task<T> upload, string tag, float done)
        {
            // The watch starts with the waiting, not with the upload, so it shows only the time
            // still needed after the uploads awaited before it. Progress follows the same order.
            var watch = new TaggedStopWatch(tag);
            watch.Start();
            var result = await upload;
            SyncDiagnosticUtil.Log(watch.FormattedElapsed(), context);
            Tell(done);
            return result;
        }
    }

    /// <summary>
    /// Needs both a header mode and a stored log; without either the id ends up among the unsent.
    /// V4SyncAlterLocal adds the modes of dives that this run has taken in.
    /// </summary>
    private static LogDataDTO? ReadRawLog(SyncProcessContext context, string id)
        => context.LogDataDTOHeaderModes.TryGetValue(id, out var mode) && context.DataService.GetRawLogToSend(id) is { } log ? RawLogMapping.LogDataToDto(log, mode) : null;

    private static T? Note<T>(string id, T? record, ConcurrentBag<string> unsent) where T : class
    {
        if (record is null) unsent.Add(id);
        return record;
    }
}
