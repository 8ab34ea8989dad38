using Corvane.Dives;

namespace Corvane.LogBook.Store;

// Deleting dives, and remembering which were deleted.
public sealed partial class DataService
{
    /// <summary>Deletes dives that the diver no longer wants, here and with the next sync everywhere. All or none.</summary>
    public Task RemoveDiveLogsByIdsAsync(IReadOnlyCollection<string> diveIds) => Write(connection => RemoveDiveLogs(connection, diveIds));

    private static void RemoveDiveLogs(DatabaseConnection connection, IReadOnlyCollection<string> diveIds)
    {
        string[] synced = [.. GetKnownIds(connection, diveIds).Except(GetUnsyncedIds(connection, diveIds))];
        var lastWords = GetLastWords(connection, synced);
        var now = UtcNow;
        var deletions = synced.Select(id =>
        {
            var time = lastWords.GetValueOrDefault(id) is var last && last > now ? last : now;
            return new SyncV3Metadata
            {
                Id = id,
                LastModifiedDevice = Settings.DeviceUniqueIdentifier,
                LastModifiedServerTime = time,
                CreatedDevice = Settings.DeviceUniqueIdentifier,
                CreatedTime = time,
            };
        }).ToList();
        DeleteRows(connection, diveIds);
        connection.InsertOrReplaceAll(deletions.Select(deletion => new DeletedLogs { DiveID = deletion.Id, DeletedAsOf = deletion.CreatedTime }));
        AddOrUpdateDeletions(connection, deletions);
    }

    /// <summary>When each dive was last taken in, noted about or changed. Some of that may be ahead of the clock, and the deletion comes after it all the same.</summary>
    private static Dictionary<string, DateTime> GetLastWords(DatabaseConnection connection, string[] diveIds)
    {
        var times = new LogDataTablePersistence(connection).GetLogDataSyncInfo(diveIds).Where(_ => diveIds.Length > 0)
            .Select(log => (log.log_id, DateTimeExtensions.FromUnixTime(log.modified_unixtime)))
            .Concat(connection.FindAll<SyncV3MetadataDiveDetail>(diveIds).Select(record => (record.Id, record.LastModifiedServerTime)))
            .Concat(StoredDetails.Read(connection, diveIds).Select(details => (details.DiveId, DiveLogDetailsTimeStampUtil.LatestModifiedChange(details.ToDiveLogDetails()))));
        return times.GroupBy(word => word.Item1).ToDictionary(words => words.Key, words => words.Max(word => word.Item2));
    }

    /// <summary>Dives that are never synced, because of their mode. One that cannot be decoded counts as synced.</summary>
    private static IEnumerable<string> GetUnsyncedIds(DatabaseConnection connection, IReadOnlyCollection<string> diveIds)
    {
        var raw = new LogDataTablePersistence(connection).GetLogDataEnumerable(diveIds).Select(LogDataDiveLogRetrieval.TryGetDiveLog).OfType<DiveLog>()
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
