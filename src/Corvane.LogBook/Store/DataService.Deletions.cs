using Corvane.Dives;

namespace Corvane.LogBook.Store;

// Deleting dives, and remembering which were deleted.
public sealed partial class DataService
{
    /// <summary>Deletes dives that the diver no longer wants, here and with the next sync everywhere. All or none.</summary>
    public Task RemoveDiveLogsByIdsAsync(IReadOnlyCollection<string> diveIds) => Write(connection => RemoveDiveLogs(connection, diveIds));

    /// <param name="areJoined">
    /// They were copies of dives that stay. That is no diver's wish, so each deletion is as old as the last word known about its copy: a
    /// later note, which nobody here has seen, brings the copy back, and it is joined again.
    /// </param>
    private static void RemoveDiveLogs(DatabaseConnection connection, IReadOnlyCollection<string> diveIds, bool areJoined = false)
    {
        string[] synced = [.. GetKnownIds(connection, diveIds).Except(GetUnsyncedIds(connection, diveIds))];
        var words = GetLastWords(connection, synced);
        var records = connection.FindAll<SyncV3MetadataDiveDetail>(synced).ToDictionary(record => record.Id, record => record.LastModifiedServerTime);
        var now = UtcNow;
        var deletions = synced.Select(id =>
        {
            var word = words.GetValueOrDefault(id);
            // Some of what is known may be ahead of the clock, and the deletion comes after it all the same.
            var time = DateTimeUtility.Max(now, word, records.GetValueOrDefault(id));
            return NewDeletion(id, time, areJoined ? word : time);
        }).ToList();
        DeleteRows(connection, diveIds);
        connection.InsertOrReplaceAll(deletions.Select(deletion => new DeletedLogs { DiveID = deletion.Id, DeletedAsOf = deletion.CreatedTime }));
        AddOrUpdateDeletions(connection, deletions);
        if (!areJoined) DeleteJoinedCopies(connection, deletions);
    }

    /// <summary>An earlier note about a copy that such a dive has replaced must not bring that copy back.</summary>
    private static void DeleteJoinedCopies(DatabaseConnection connection, List<SyncV3Metadata> deletions)
    {
        var byDive = deletions.ToDictionary(deletion => deletion.Id);
        // Where another program has written no id, the key tells only a start, and may be that of any other dive of those days.
        var gone = connection.QueryValues<string>("SELECT Id FROM SyncV3MetadataDelete WHERE Id NOT GLOB '[-_]*' AND Id NOT IN (SELECT log_id FROM log_data)").OfType<string>();
        AddOrUpdateDeletions(
            connection,
            from pair in KnownDives.FindPossibleCopies(gone, byDive.Keys)
            let deletion = byDive[pair.Original]
            select NewDeletion(pair.Copy, deletion.LastModifiedServerTime, deletion.CreatedTime));
    }

    private static SyncV3Metadata NewDeletion(string id, DateTime recorded, DateTime made) => new()
    {
        Id = id,
        LastModifiedDevice = Settings.DeviceUniqueIdentifier,
        LastModifiedServerTime = recorded,
        CreatedDevice = Settings.DeviceUniqueIdentifier,
        CreatedTime = made,
    };

    /// <summary>When each dive was last taken in or noted about.</summary>
    internal static Dictionary<string, DateTime> GetLastWords(DatabaseConnection connection, IReadOnlyCollection<string> diveIds)
    {
        if (diveIds.Count == 0) return [];
        var times = new LogDataTablePersistence(connection).GetLogDataSyncInfo(diveIds)
            .Select(log => (log.log_id, DateTimeExtensions.FromUnixTime(log.modified_unixtime)))
            .Concat(StoredDetails.Read(connection, diveIds).Select(details => (details.DiveId, DiveLogDetailsTimeStampUtil.LatestModifiedChange(details.ToDiveLogDetails()))));
        return times.GroupBy(word => word.Item1).ToDictionary(words => words.Key, words => words.Max(word => word.Item2));
    }

    /// <summary>Dives that are never synced, because of their mode. One that cannot be decoded counts as synced.</summary>
    private static IEnumerable<string> GetUnsyncedIds(DatabaseConnection connection, IReadOnlyCollection<string> diveIds)
    {
        var raw = new LogDataTablePersistence(connection).GetLogDataEnumerable(diveIds).Select(row => LogDataDiveLogRetrieval.TryGetDiveLog(row)).OfType<DiveLog>()
            .Select(dive => (dive.DiveID, dive.DiveLogHeader.Mode));
        var older = connection.FindAll<dive_logs>(diveIds).Select(summary => (summary.diveId, summary.HeaderMode));
        return raw.Concat(older).Where(dive => !LogDataUtil.IsLogSyncable(dive.Item2)).Select(dive => dive.Item1);
    }

    /// <summary>Everything about the dives except what sync has to know. A dive that returns must not pass for one whose details are here.</summary>
    internal static void DeleteRows(DatabaseConnection connection, IReadOnlyCollection<string> diveIds)
    {
        connection.DeleteAll<log_data>(diveIds);
        connection.DeleteAll<dive_details>(diveIds);
        connection.DeleteAll<SyncV3MetadataDiveDetail>(diveIds);
        connection.DeleteAll<dive_logs>(diveIds);
        foreach (var (placeholders, ids) in SQLLiteUtil.GetINConditionBatches(diveIds))
            connection.Execute($"DELETE FROM dive_log_records WHERE diveLogId IN ({placeholders})", ids);
    }
}
