using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveSync;

/// <summary>The cloud side of dive sync. A call that fails answers with an error code; it throws only when it is cancelled.</summary>
internal interface ISyncCloudService
{
    // The records changed at or after a time; the earliest time asks for all.
    Task<GetSyncV3MetadataResult> GetDiveLogSyncMetadataSinceAsync(DateTime sinceDateTime, CancellationToken cancellation = default);

    Task<GetSyncV3MetadataResult> GetDiveLogDetailsSyncMetadataSinceAsync(DateTime sinceDateTime, CancellationToken cancellation = default);

    Task<GetSyncV3MetadataResult> GetDeleteSyncMetadataSinceAsync(DateTime sinceDateTime, CancellationToken cancellation = default);

    /// <summary>For an account that need not be the active one.</summary>
    Task<GetSyncV3MetadataResult> GetDiveLogSyncMetadataSinceAsync(
        ServiceCredentials credentials, DateTime sinceDateTime, CancellationToken cancellation = default);

    Task<GetDiveLogsByIdsResult> GetDiveLogsByIdsAsync(IReadOnlyList<string> ids, CancellationToken cancellation = default);

    Task<GetDiveLogDetailsByIdsResult> GetDiveLogDetailsByIdsAsync(IReadOnlyList<string> ids, CancellationToken cancellation = default);

    Task<GetDeletesByIdsResult> GetDeletesByIdsAsync(IReadOnlyList<string> ids, CancellationToken cancellation = default);

    /// <param name="syncToken">Came with the metadata of the same kind.</param>
    /// <param name="read">
    /// Gets a dive by its id, on any thread, shortly before it is sent. The upload takes samples and details off it: it is never
    /// one of the cache. None for a dive that is not to be sent after all; its record stays here too.
    /// </param>
    Task<SetDiveLogsResult> SetDiveLogsAsync(
        string? syncToken, IReadOnlyList<SyncV3Metadata> syncMetadatas, Func<string, DiveLog?> read, CancellationToken cancellation = default);

    Task<SetDiveLogDetailsResult> SetDiveLogDetailsAsync(
        string? syncToken, IReadOnlyList<SyncV3Metadata> syncMetadatas, IReadOnlyList<DiveLogDetails> details, CancellationToken cancellation = default);

    Task<SetDeletesResult> SetDeletesAsync(
        string? syncToken, IReadOnlyList<SyncV3Metadata> syncMetadatas, IReadOnlyList<DeletedLogs> deletes, CancellationToken cancellation = default);
}
