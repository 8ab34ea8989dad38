using Corvane.Dives;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveSync;

/// <summary>Lists what both sides have.</summary>
internal static class V4SyncGetMetaData
{
    /// <summary>Earlier than any change: every run asks the cloud for all records, not only for new ones.</summary>
    private static readonly DateTime Always = DateTime.SpecifyKind(DateTime.MinValue, DateTimeKind.Utc);

    private static readonly TimeSpan BetweenLooks = TimeSpan.FromMilliseconds(100);

    /// <summary>None when the cloud has not told everything; the run's result then says why.</summary>
    public static async Task<CloudListing?> GatherRemoteData(SyncProcessContext context, CancellationToken cancellation)
    {
        var cloud = context.CloudService;
        var (diveLogs, details, deletes, rawLogs) = (
            cloud.GetDiveLogSyncMetadataSinceAsync(Always, cancellation),
            cloud.GetDiveLogDetailsSyncMetadataSinceAsync(Always, cancellation),
            cloud.GetDeleteSyncMetadataSinceAsync(Always, cancellation),
            context.RawLogs.GetLogDataSyncInfoAsync(cancellation));
        await Task.WhenAll(diveLogs, details, deletes, rawLogs);

        var logs = await rawLogs;
        // No token guards raw logs: one that another installation has sent between these answers would be replaced by ours.
        if (HasDiveWithoutLog(await diveLogs, logs)) logs = await context.RawLogs.GetLogDataSyncInfoAsync(cancellation);
        var failure = new (int Status, SyncFailureReason? Reason)[]
        {
            (SyncV3Result.STATUS_ERROR_CloudDiveLogSyncMetaResult, (await diveLogs).Failure),
            (SyncV3Result.STATUS_ERROR_CloudDiveLogDetailsSyncMetaResult, (await details).Failure),
            (SyncV3Result.STATUS_ERROR_CloudDeleteSyncMetaResult, (await deletes).Failure),
            (SyncV3Result.STATUS_ERROR_UNIDENTIFIED_NO_REPORTED_ERROR, FailureOf(logs)),
        }.FirstOrDefault(step => step.Reason is not null);
        if (failure.Reason is not null)
        {
            (context.SyncV3Result.StatusCode, context.SyncV3Result.SyncFailReason) = (failure.Status, failure.Reason);
            return null;
        }

        return new()
        {
            RawLogs = RawLogMapping.MapSyncItemResponseToSyncItems(logs),
            DiveLogs = RecordsOf(await diveLogs),
            Details = RecordsOf(await details),
            Deletes = [.. RecordsOf(await deletes).Select(WithTime)],
            DiveLogToken = (await diveLogs).Token,
            DetailsToken = (await details).Token,
            DeleteToken = (await deletes).Token,
        };
    }

    /// <summary>The log book's side. Dives that are never synced are left out, but not their deletions.</summary>
    public static async Task<LocalListing> GetLocalData(SyncProcessContext context, CancellationToken cancellation = default)
    {
        var store = context.DataService;
        var (diveLogs, details, deletes, rawLogs) = (
            store.GetDiveLogSyncMetadataSinceAsync(Always),
            store.GetDiveLogDetailsSyncMetadataSinceAsync(Always),
            store.GetDeleteSyncMetadataSinceAsync(Always),
            store.GetLogDataSyncInfoAsync());
        await Task.WhenAll(diveLogs, details, deletes, rawLogs);

        var dives = (await GetDives(context.LocalCache, cancellation)).ToDictionary(DiveLogSerialNumberUtil.GetDiveID);
        context.LogDataDTOHeaderModes = dives.ToDictionary(dive => dive.Key, dive => (int)dive.Value.DiveLogHeader.Mode);
        return new()
        {
            RawLogs = [.. (await rawLogs).Where(log => IsSynced(log.log_id))],
            DiveLogs = [.. (await diveLogs).Where(record => IsSynced(record.Id))],
            Details = [.. (await details).Where(record => IsSynced(record.Id))],
            Deletes = await deletes,
            Dives = dives,
        };

        bool IsSynced(string id) => dives.TryGetValue(id, out var dive) && LogDataUtil.IsLogSyncable(dive.DiveLogHeader.Mode);
    }

    private static IReadOnlyList<SyncV3Metadata> RecordsOf(GetSyncV3MetadataResult result) => [.. (result.SyncV3Metadata ?? []).Where(record => record is not null)];

    /// <summary>A deletion that doesn't say when it was made must not pass for the first word about its dive.</summary>
    private static SyncV3Metadata WithTime(SyncV3Metadata deletion)
    {
        if (deletion.CreatedTime == default) deletion.CreatedTime = deletion.LastModifiedServerTime;
        return deletion;
    }

    private static bool HasDiveWithoutLog(GetSyncV3MetadataResult diveLogs, GetLogDataResponse logs)
    {
        if (diveLogs.Failure is not null || FailureOf(logs) is not null) return false;
        var ids = RawLogMapping.MapSyncItemResponseToSyncItems(logs).Select(log => log.log_id).ToHashSet();
        return RecordsOf(diveLogs).Any(record => !ids.Contains(record.Id));
    }

    /// <summary>Waits while the log book is being loaded, because it seems empty until then.</summary>
    private static async Task<IReadOnlyList<DiveLog>> GetDives(ILocalCache cache, CancellationToken cancellation)
    {
        while (true)
        {
            if (!cache.IsLoading && cache.GetDiveLogList() is var dives && (dives.Count > 0 || !cache.IsLoading)) return dives;
            await Task.Delay(BetweenLooks, MachinePorts.Clock, cancellation);
        }
    }

    private static SyncFailureReason? FailureOf(GetLogDataResponse answer) => answer.ErrorCode == 0 ? null : new(answer.ErrorCode, answer.ErrorMessage);
}
