using Corvane.Dives;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveSync;

/// <summary>Brings into the log book what the cloud has and it lacks.</summary>
internal static class V4SyncAlterLocal
{
    public static async Task<LocalSyncV3Report> AlterLocal(SyncProcessContext context, Action<ProgressEvent> progress, CancellationToken cancellation)
    {
        var store = (DataService)context.DataService;
        var report = new LocalSyncV3Report { DetailsChanged = context.ToDownloadResource.DetailsMetas, DeletesChanged = context.ToInsertAndUpdateResource.DeletesMetas, LogDataChanged = context.LogDataListToDownload };
        foreach (var answer in await context.RawLogs.GetLogDataAsyncTask([.. context.LogDataListToDownload.Select(log => log.log_id)], cancellation: cancellation))
        {
            if (answer.ErrorCode != 0)
            {
                report.LogDataFailureReason ??= new(answer.ErrorCode, answer.ErrorMessage);
                continue;
            }

            log_data[] logs = [.. (answer.Logs ?? []).Select(RawLogMapping.DTOToLogData)];
            store.LogDataTablePersistence.WriteLogData(logs);
            context.DirtyDiveIds.AddRange(logs.Select(log => log.log_id));
        }

        string[] ids = [.. (context.ToDownloadResource.DetailsMetas ?? []).Select(record => record.Id).Where(context.CloudDetails.ContainsKey)];
        if (ids.Length > 0)
        {
            var answer = await context.CloudService.GetDiveLogDetailsByIdsAsync(ids, cancellation);
            if (answer.ErrorCode != 0) report.DetailsFailureReason = new(answer.ErrorCode, answer.FailureMessage);
            var here = (await store.GetDiveLogDetailsByIdsAsync(ids)).ToDictionary(details => details.DiveID);
            var changed = answer.DiveLogDetails.Where(details => here.ContainsKey(details.DiveID)).ToList();
            foreach (var details in changed) XmlNodeClassMergerTool.XmlNodeClassMerger(here[details.DiveID], details, details);
            await store.AddOrUpdateDiveLogDetailsAsync(changed, [.. changed.Select(details => context.ToDownloadResource.DetailsMetas!.First(record => record.Id == details.DiveID).LastModifiedServerTime)]);
            context.DirtyDiveIds.AddRange(ids);
        }

        if (context.ToInsertAndUpdateResource.DeletesMetas is { Count: > 0 } deletes)
        {
            await store.SetDeletesAsync(deletes);
            context.DirtyDiveIds.AddRange(deletes.Select(deletion => deletion.Id));
        }

        await context.LocalCache.ReloadDivesAsync([.. context.DirtyDiveIds.Distinct()], InvalidateEvent.ChangeSources.Remote);
        return report;
    }
}
