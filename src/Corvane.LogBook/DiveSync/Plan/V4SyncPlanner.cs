using System.Globalization;
using Corvane.Dives;
using Corvane.LogBook.Store;
using static Corvane.LogBook.DiveSync.DetailsPlan;
using GlobalMetas = System.Collections.Generic.OrderedDictionary<string, Corvane.LogBook.Store.SyncV3Metadata>;

namespace Corvane.LogBook.DiveSync;

/// <summary>
/// Proposes what has to move for both sides to have the same. The last change of each dive stands, and a deletion wins a tie. Of
/// raw logs the better format stands. It writes nothing: all that it finds out is in the run.
/// </summary>
internal static class V4SyncPlanner
{
    /// <exception cref="ArgumentException">A side has a dive twice.</exception>
    public static void PlanSyncWithContext(SyncProcessContext context, WeighedListings listings)
    {
        var (local, cloud, movedDeletions) = listings;
        string[] logIds = [.. local.RawLogs.Concat(cloud.RawLogs).Select(log => log.log_id).Distinct()];
        var knownIds = logIds.ToHashSet();
        context.CloudDetails = FirstById(cloud.Details);

        var localDiveLogs = local.DiveLogs.Where(record => !knownIds.Contains(record.Id)).Concat(GetMetadataOf(local.RawLogs)).ToList();
        var logs = GlobalSyncMetaListFactory.AssembleGlobalDictionary(localDiveLogs, cloud.DiveLogs);
        var details = GlobalSyncMetaListFactory.AssembleGlobalDictionary(local.Details, cloud.Details);
        var deletes = GlobalSyncMetaListFactory.AssembleGlobalDictionary(
            GlobalSyncMetaListFactory.AssembleGlobalDictionary(local.Deletes, cloud.Deletes).Values, movedDeletions);
        var ids = GlobalSyncMetaListFactory.GetUniqueGlobalIds(logs, details, deletes);

        var (download, insert, upload) = (context.ToDownloadResource, context.ToInsertAndUpdateResource, context.ToUploadResource);
        (download.DiveLogMetas, insert.DeletesMetas) = DiffGlobalMetadata(ids, logs, details, deletes, localDiveLogs, local.Deletes);
        (upload.DiveLogMetas, upload.DeletesMetas) = DiffGlobalMetadata(ids, logs, details, deletes, cloud.DiveLogs, cloud.Deletes);

        var plans = DiveDetailsResolutionPlanning(context, ids, local, details, deletes);
        download.DetailsMetas = insert.DetailsMetas = [.. plans.Where(plan => plan.Plan.HasFlag(SyncPlan.ToLocal)).Select(plan => details[plan.DiveId])];
        var localDetails = FirstById(local.Details);
        // Details that only have edits here get their record when they are merged.
        upload.DetailsMetas = [.. plans.Where(plan => plan.Plan.HasFlag(SyncPlan.ToCloud)).Select(plan => localDetails.GetValueOrDefault(plan.DiveId)).OfType<SyncV3Metadata>()];

        LogDataTablePlanning(context, logIds, deletes, cloud.RawLogs, local);
        // Those that have a raw log in the cloud come with it.
        var cloudLogs = cloud.RawLogs.Select(log => log.log_id).ToHashSet();
        download.DiveLogMetas = [.. download.DiveLogMetas.Where(record => !cloudLogs.Contains(record.Id))];
        upload.DiveLogMetas = [.. upload.DiveLogMetas.Where(record => !IsDamaged(local, record.Id))];

        context.DetailPlanningReport = PlanningReports.Details(plans, download.DetailsMetas, upload.DetailsMetas, insert.DetailsMetas);
        context.DiveLogPlanningReport = PlanningReports.DiveLogs(context, local with { DiveLogs = localDiveLogs }, cloud);
    }

    /// <summary>Whether the cloud lacks the log, or has an earlier state of the dive.</summary>
    public static bool ShouldPushOnline(LogDataSyncItem logDataItem, IReadOnlyList<SyncV3Metadata> cloudDiveLogMetas)
        => IsNumber(logDataItem.log_id)
            && !(cloudDiveLogMetas.FirstOrDefault(record => record.Id == logDataItem.log_id) is { } known && known.LastModifiedServerTime.ToSyncUnixTime() >= logDataItem.modified_unixtime);

    private static IEnumerable<SyncV3Metadata> GetMetadataOf(IEnumerable<LogDataSyncItem> logs)
        => logs.Where(log => IsNumber(log.log_id)).Select(RawLogMapping.MapLogDataSyncItemToSyncV3Metadata);

    private static bool IsNumber(string id) => long.TryParse(id, NumberStyles.Integer, CultureInfo.InvariantCulture, out _);

    private static Dictionary<string, SyncV3Metadata> FirstById(IReadOnlyCollection<SyncV3Metadata> records)
    {
        var first = new Dictionary<string, SyncV3Metadata>(records.Count);
        foreach (var record in records) first.TryAdd(record.Id, record);
        return first;
    }

    /// <summary>What one side lacks.</summary>
    private static (List<SyncV3Metadata> DiveLogs, List<SyncV3Metadata> Deletes) DiffGlobalMetadata(
        IReadOnlyList<string> ids, GlobalMetas logs, GlobalMetas details, GlobalMetas deletes, IReadOnlyCollection<SyncV3Metadata> ownLogs, IReadOnlyCollection<SyncV3Metadata> ownDeletes)
    {
        var (knownLogs, knownDeletes) = (FirstById(ownLogs), FirstById(ownDeletes));
        var (missingLogs, missingDeletes) = (new List<SyncV3Metadata>(), new List<SyncV3Metadata>());
        foreach (var id in ids)
        {
            var (log, deletion) = (logs.GetValueOrDefault(id), deletes.GetValueOrDefault(id));
            if (NeedToDelete(deletion, details.GetValueOrDefault(id), log, knownDeletes.GetValueOrDefault(id))) missingDeletes.Add(deletion!);
            else if (NeedToUpdate(log, deletion, knownLogs.GetValueOrDefault(id))) missingLogs.Add(log!);
        }

        return (missingLogs, missingDeletes);
    }

    private static bool NeedToDelete(SyncV3Metadata? deletion, SyncV3Metadata? details, SyncV3Metadata? log, SyncV3Metadata? known)
        => deletion is not null && !IsLater(details, deletion) && !IsLater(log, deletion) && (known is null || IsLater(deletion, known));

    private static bool NeedToUpdate(SyncV3Metadata? log, SyncV3Metadata? deletion, SyncV3Metadata? known)
        => log is not null && (deletion is null || IsLater(log, deletion)) && (known is null || IsLater(log, known));

    private static bool IsLater(SyncV3Metadata? record, SyncV3Metadata than) => record?.LastModifiedServerTime > than.LastModifiedServerTime;

    /// <summary>
    /// Gives both records of details that go to the cloud the time of the run, so that they are written with the same time on both
    /// sides. Nothing goes to the cloud alone: the details are merged text by text, and the result is written here too.
    /// </summary>
    private static List<DetailsPlan> DiveDetailsResolutionPlanning(
        SyncProcessContext context, IReadOnlyList<string> ids, LocalListing local, GlobalMetas details, GlobalMetas deletes)
    {
        var (here, there) = (FirstById(local.Details), new Dictionary<string, SyncV3Metadata>(context.CloudDetails));
        var plans = new List<DetailsPlan>(details.Count);
        foreach (var id in ids)
        {
            if (!details.TryGetValue(id, out var latest) || (deletes.TryGetValue(id, out var deletion) && !IsLater(latest, deletion))) continue;
            var (localRecord, cloudRecord) = (here.GetValueOrDefault(id), there.GetValueOrDefault(id));
            var (localTime, cloudTime) = (localRecord?.LastModifiedServerTime ?? default, cloudRecord?.LastModifiedServerTime ?? default);
            var lastEdit = local.Dives.TryGetValue(id, out var dive) ? DiveLogDetailsTimeStampUtil.LatestModifiedChange(dive.DiveLogDetails) : default;

            var syncMetaUpload = localTime > cloudTime;
            // An edit that is ahead of the clock would count in every run. Its record tells of it as well.
            var detailChangedUpload = lastEdit > context.LastKnownSyncTime && lastEdit <= context.SyncedAt;
            var isOutOfStep = cloudTime > localTime || (localRecord is not null && cloudRecord is not null && !localRecord.IsInStepWith(cloudRecord));
            var plan = syncMetaUpload || detailChangedUpload ? SyncPlan.ToBoth : isOutOfStep ? SyncPlan.ToLocal : SyncPlan.NoChange;
            plans.Add(new(id, plan, syncMetaUpload, detailChangedUpload, localTime, cloudTime, lastEdit, context.LastKnownSyncTime));
            if (plan != SyncPlan.ToBoth) continue;
            if (cloudRecord is not null) there[id] = cloudRecord.To<SyncV3Metadata>();
            foreach (var record in new[] { localRecord, cloudRecord }) record?.LastModifiedServerTime = context.SyncedAt;
        }

        context.CloudDetails = there;
        return plans;
    }

    private static void LogDataTablePlanning(
        SyncProcessContext context, IReadOnlyList<string> logIds, GlobalMetas deletes, IReadOnlyList<LogDataSyncItem> remoteItems, LocalListing local)
    {
        var localItems = local.RawLogs;
        SyncDiagnosticUtil.Log($"Processing LocalItemCount[{localItems.Count}] RemoteItemsCount[{remoteItems.Count}]", null);
        var (remoteAlive, remoteDead) = Split(remoteItems, deletes);
        var (localAlive, localDead) = Split(localItems, deletes);
        // A copy that has changed here since keeps the dive alive.
        remoteDead = remoteDead.Where(dead => !(localAlive.GetValueOrDefault(dead.Key)?.modified_unixtime > dead.Value.modified_unixtime)).ToDictionary();

        var toDelete = GetMetadataOf(localItems.Where(log => remoteDead.ContainsKey(log.log_id))).ToList();
        // The log may be the later one, and what is said about the dive meanwhile is weighed against the deletion.
        foreach (var deletion in toDelete) deletion.CreatedTime = deletes[deletion.Id].CreatedTime;
        context.ToInsertAndUpdateResource.DeletesMetas = [.. context.ToInsertAndUpdateResource.DeletesMetas ?? [], .. toDelete];
        context.DeleteReport = PlanningReports.Deletes(deletes, remoteAlive.Values, remoteDead.Values, localAlive.Values, localDead.Values);

        SyncDiagnosticUtil.Log($"After Delete Processing: Processing LocalItemCount[{localItems.Count}] RemoteItemsCount[{remoteAlive.Count}]", null);
        var counts = new
        {
            remoteAliveList = remoteAlive.Count,
            remoteDeadList = remoteDead.Count,
            localLogDataSyncItems = localItems.Count,
            localDeadList = localDead.Count,
            localDeleteList = toDelete.Count,
            toDeleteSyncMetaLogData = toDelete.Count,
            syncV3MetaToDelete = context.ToInsertAndUpdateResource.DeletesMetas.Count,
        };
        SyncDiagnosticUtil.Log("Local Delete LogDataInfo: " + counts.ToJson(), context);

        var (toDownload, toUpload) = (new List<LogDataSyncItem>(), new List<LogDataSyncItem>());
        foreach (var id in logIds)
        {
            var (here, there) = (localAlive.GetValueOrDefault(id), remoteAlive.GetValueOrDefault(id));
            var plan = PlanLog(here, there, IsDamaged(local, id));
            if (plan == SyncPlan.ToLocal) toDownload.Add(there!);
            // Of a dive that has outlived its deletion the cloud gets the log that stands, with its new time.
            var mustRevive = there is not null && context.OutlivedDeletions.TryGetValue(id, out var time) && there.modified_unixtime < time;
            if (plan == SyncPlan.ToCloud || mustRevive) toUpload.Add(here ?? there!);
        }

        SyncDiagnosticUtil.Log($"Final ListToDownloadCount[{toDownload.Count}] Final ListToUploadCount[{toUpload.Count}]", null);
        (context.LogDataListToDownload, context.LogDataListToUpload) = ([.. toDownload], [.. toUpload]);
    }

    /// <summary>
    /// Two copies of the same format that were made at different times are compared once the cloud's is here. One that is damaged
    /// here gives way to any other.
    /// </summary>
    private static SyncPlan PlanLog(LogDataSyncItem? here, LogDataSyncItem? there, bool isDamaged) => (here, there) switch
    {
        (null, null) => SyncPlan.NoChange,
        (null, _) => SyncPlan.ToLocal,
        (_, null) => isDamaged ? SyncPlan.NoChange : SyncPlan.ToCloud,
        _ when IsOfLaterVersion(here) || IsOfLaterVersion(there) => SyncPlan.NoChange,
        _ when isDamaged => SyncPlan.ToLocal,
        _ => FormatWeight.Compare(there.format, here.format) switch
        {
            FormatWeight.WeightResult.Left => SyncPlan.ToLocal,
            FormatWeight.WeightResult.Right => SyncPlan.ToCloud,
            _ => here.created_unixtime == there.created_unixtime ? SyncPlan.NoChange : SyncPlan.ToLocal,
        },
    };

    /// <summary>Nobody can say here which of two logs is the better one when only a later installation can read one of them.</summary>
    private static bool IsOfLaterVersion(LogDataSyncItem log) => !string.IsNullOrEmpty(log.format) && LogDataDiscriminator.GetFormatHandler(log.format) is null;

    private static (Dictionary<string, LogDataSyncItem> Alive, Dictionary<string, LogDataSyncItem> Dead) Split(IReadOnlyList<LogDataSyncItem> logs, GlobalMetas deletes)
    {
        var alive = logs.ToDictionary(log => log.log_id);
        var dead = alive.Where(log => !IsLogAlive(log.Value, deletes)).ToDictionary();
        foreach (var id in dead.Keys) alive.Remove(id);
        return (alive, dead);
    }

    private static bool IsLogAlive(LogDataSyncItem log, GlobalMetas deletes)
        => !deletes.TryGetValue(log.log_id, out var deletion) || deletion.LastModifiedServerTime.ToSyncUnixTime() < Math.Max(log.created_unixtime, log.modified_unixtime);

    private static bool IsDamaged(LocalListing local, string id) => local.Dives.TryGetValue(id, out var dive) && dive.IsDamaged;
}
