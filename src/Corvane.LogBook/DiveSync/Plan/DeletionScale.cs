using Corvane.Dives;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveSync;

/// <summary>Decides for each deleted dive whether the deletion was the last word about it.</summary>
internal static class DeletionScale
{
    /// <summary>Details have the time at which the run began that sends them, and may reach the cloud only so much later.</summary>
    private static readonly TimeSpan LongestRun = TimeSpan.FromHours(1);

    /// <summary>
    /// None when the cloud has not told what it takes to decide; the run's result then says why. What must follow for the dives
    /// that live is in <see cref="SyncProcessContext.OutlivedDeletions"/>; those that are here have got their time already.
    /// </summary>
    public static async Task<WeighedListings?> Weigh(SyncProcessContext context, LocalListing local, SyncListing cloud, CancellationToken cancellation)
    {
        var deleted = Gather(local, cloud);
        var lastLook = context.FollowsUnfinishedRun ? default : DateTimeExtensions.FromUnixTime(context.Session.Account.Config.LastSuccessfulSync) - LongestRun;
        if (await AskForEdits(context, [.. deleted.Values.Where(dive => dive.MayHaveUnknownEdits(lastLook))], cancellation) is not { } undecided) return null;

        var outlived = deleted.Values.Where(dive => dive.IsOutlived && !undecided.Contains(dive.Id)).ToDictionary(dive => dive.Id);
        var times = outlived.Values.Where(dive => dive.TimeToLive is not null).ToDictionary(dive => dive.Id, dive => dive.TimeToLive!.Value);
        (context.OutlivedDeletions, context.Revivals) = (times, outlived.Values.ToDictionary(dive => dive.Id, dive => dive.Revival));
        var toRaise = times.Where(time => outlived[time.Key].LogHere?.modified_unixtime < time.Value).ToDictionary();
        if (toRaise.Count > 0)
        {
            SyncDiagnosticUtil.Log($"These dives have outlived their deletion: {string.Join(", ", toRaise.Keys)}", context);
            await context.DataService.RaiseModifiedTimesAsync(toRaise);
        }

        var living = local.RawLogs.Concat(cloud.RawLogs).Select(log => log.log_id).Concat(local.DiveLogs.Concat(cloud.DiveLogs).Select(record => record.Id))
            .Where(id => !deleted.ContainsKey(id) || outlived.ContainsKey(id)).ToHashSet();
        return new(
            local with
            {
                RawLogs = [.. local.RawLogs.Where(log => Counts(log.log_id)).Select(log => toRaise.TryGetValue(log.log_id, out var time) ? log with { modified_unixtime = time } : log)],
                DiveLogs = [.. local.DiveLogs.Where(record => Counts(record.Id))],
                Details = [.. local.Details.Where(record => Counts(record.Id) && living.Contains(record.Id))],
                Deletes = [.. local.Deletes.Where(Stands)],
            },
            cloud with
            {
                RawLogs = [.. cloud.RawLogs.Where(log => Counts(log.log_id))],
                DiveLogs = [.. cloud.DiveLogs.Where(record => Counts(record.Id))],
                // Nobody could do anything with the others, and they would be fetched in every run.
                Details = [.. cloud.Details.Where(record => Counts(record.Id) && living.Contains(record.Id))],
                Deletes = [.. cloud.Deletes.Where(Stands)],
            },
            [.. deleted.Values.Where(dive => !dive.IsOutlived && !undecided.Contains(dive.Id)).Select(dive => dive.MoveUp()).OfType<SyncV3Metadata>()]);

        // What the cloud has of a dive that is never synced stays there.
        bool Counts(string id) => !undecided.Contains(id) && (!local.Dives.TryGetValue(id, out var dive) || LogDataUtil.IsLogSyncable(dive.DiveLogHeader.Mode));

        bool Stands(SyncV3Metadata deletion) => !undecided.Contains(deletion.Id) && !outlived.ContainsKey(deletion.Id);
    }

    private static Dictionary<string, DeletedDive> Gather(LocalListing local, SyncListing cloud)
    {
        var deleted = local.Deletes.Concat(cloud.Deletes).Select(deletion => deletion.Id).Distinct().ToDictionary(id => id, id => new DeletedDive(id));
        if (deleted.Count == 0) return deleted;
        foreach (var deletion in local.Deletes) deleted[deletion.Id].DeletionHere = deletion;
        foreach (var deletion in cloud.Deletes) deleted[deletion.Id].DeletionThere = deletion;
        foreach (var (listing, isHere) in new[] { (local, true), (cloud, false) })
        {
            foreach (var log in listing.RawLogs) deleted.GetValueOrDefault(log.log_id)?.AddLog(log, isHere);
            foreach (var record in listing.Details) deleted.GetValueOrDefault(record.Id)?.AddDetails(record, isHere);
        }

        // Here such a record only counts for a dive that has no raw log.
        foreach (var record in cloud.DiveLogs) deleted.GetValueOrDefault(record.Id)?.AddLog(record.LastModifiedServerTime);
        foreach (var record in local.DiveLogs)
        {
            if (deleted.GetValueOrDefault(record.Id) is { LogHere: null, LogThere: null } dive) dive.AddLog(record.LastModifiedServerTime);
        }

        foreach (var dive in deleted.Values)
        {
            if (local.Dives.TryGetValue(dive.Id, out var here)) dive.AddWord(DiveLogDetailsTimeStampUtil.LatestModifiedChange(here.DiveLogDetails));
        }

        return deleted;
    }

    /// <summary>Answers the dives whose details the cloud has not handed out; none when the call fails.</summary>
    private static async Task<IReadOnlySet<string>?> AskForEdits(SyncProcessContext context, IReadOnlyList<DeletedDive> dives, CancellationToken cancellation)
    {
        var asked = dives.ToDictionary(dive => dive.Id);
        var (edited, left, failure) = await CloudReads.GetAll([.. asked.Keys], context.CloudService.GetDiveLogDetailsByIdsAsync, result => result.DiveLogDetails, cancellation);
        if (failure is not null)
        {
            (context.SyncV3Result.StatusCode, context.SyncV3Result.SyncFailReason) = (SyncV3Result.STATUS_ERROR_CloudDiveLogDetailsSyncMetaResult, failure);
            return null;
        }

        foreach (var details in edited) asked.GetValueOrDefault(details.DiveID)?.AddWord(DiveLogDetailsTimeStampUtil.LatestModifiedChange(details));
        // An id that is neither answered nor left out has no details.
        var missing = left.Where(asked.ContainsKey).ToHashSet();
        if (missing.Count > 0) SyncDiagnosticUtil.Log($"These dives wait, since the cloud keeps back their details: {string.Join(", ", missing)}", context);
        context.UnprocessedIds.AddRange(missing);
        return missing;
    }
}
