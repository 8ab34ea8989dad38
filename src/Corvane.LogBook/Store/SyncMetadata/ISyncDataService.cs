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

    /// <summary>Deletes dives that were deleted elsewhere, all or none.</summary>
    Task SetDeletesAsync(IReadOnlyCollection<SyncV3Metadata> diveDeletesSyncMetadatas);

    /// <summary>The raw logs as sync compares them; without ids all of them.</summary>
    Task<List<LogDataSyncItem>> GetLogDataSyncInfoAsync(IReadOnlyCollection<string>? ids = null);
}
