using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>The local side of dive sync. It fails with the database's error.</summary>
internal interface ISyncDataService
{
    // The records changed at or after a time.
    Task<List<SyncV3Metadata>> GetDiveLogSyncMetadataSinceAsync(DateTime sinceDateTime);

    Task<List<SyncV3Metadata>> GetDiveLogDetailsSyncMetadataSinceAsync(DateTime sinceDateTime);

    Task<List<SyncV3Metadata>> GetDeleteSyncMetadataSinceAsync(DateTime sinceDateTime);

    /// <summary>The dives that decode, with their details. Ids of the others go into <paramref name="failedIds"/>.</summary>
    Task<List<DiveLog>> GetDiveLogsByIdsAsync(IReadOnlyCollection<string> diveIds, ICollection<string>? failedIds = null);

    /// <summary>The details of stored dives; a dive that has none gets them.</summary>
    Task<List<DiveLogDetails>> GetDiveLogDetailsByIdsAsync(IReadOnlyCollection<string> diveIds);

    /// <summary>The raw logs as sync compares them; without ids all of them.</summary>
    Task<List<LogDataSyncItem>> GetLogDataSyncInfoAsync(IReadOnlyCollection<string>? ids = null);

    /// <summary>Makes the records that deletions and details still lack.</summary>
    Task AddMissingSyncMetadataAsync();

    // What is sent, read shortly before it goes. The first two are quick and come from any thread.

    /// <summary>A dive with its samples; none when it is gone or cannot be read whole.</summary>
    DiveLog? GetDiveToSend(string diveId);

    /// <summary>None when it is gone or damaged.</summary>
    log_data? GetRawLogToSend(string logId);

    /// <summary>The details of those dives that still have any, each with the record that belongs to it.</summary>
    Task<List<(DiveLogDetails Details, SyncV3Metadata Record)>> GetDetailsToSendAsync(IReadOnlyCollection<string> diveIds);

    /// <summary>Gives raw logs a later modified_unixtime; none gets an earlier one.</summary>
    Task RaiseModifiedTimesAsync(IReadOnlyDictionary<string, uint> times);
}
