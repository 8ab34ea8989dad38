/*
 * Wraps the task-based calls of ISyncCloudService so that their outcome arrives through one of two
 * callbacks. The reading methods go straight to Then, which picks the callback by the error code.
 * The uploading ones pass through Set first, which settles a request without metadata on the spot.
 * None of them takes a cancellation token, and the task they return ends only after the callback
 * has run.
 */
using Corvane.Dives;
using Corvane.LogBook.DiveSync;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Cloud;

/// <summary>The calls of dive sync for who wants to be called back, once: with what came, or with a code and a message.</summary>
internal static class SyncCloudCallbacks
{
    public static Task GetDiveLogSyncMetadataSince(
        this ISyncCloudService cloud, DateTime since, Action<string?, IReadOnlyList<SyncV3Metadata>?> onSuccess, Action<int, string?> onFailure)
        => cloud.GetDiveLogSyncMetadataSinceAsync(since).Then(result => onSuccess(result.Token, result.SyncV3Metadata), onFailure);

    public static Task GetDiveLogDetailsSyncMetadataSince(
        this ISyncCloudService cloud, DateTime since, Action<string?, IReadOnlyList<SyncV3Metadata>?> onSuccess, Action<int, string?> onFailure)
        => cloud.GetDiveLogDetailsSyncMetadataSinceAsync(since).Then(result => onSuccess(result.Token, result.SyncV3Metadata), onFailure);

    public static Task GetDeleteSyncMetadataSince(
        this ISyncCloudService cloud, DateTime since, Action<string?, IReadOnlyList<SyncV3Metadata>?> onSuccess, Action<int, string?> onFailure)
        => cloud.GetDeleteSyncMetadataSinceAsync(since).Then(result => onSuccess(result.Token, result.SyncV3Metadata), onFailure);

    public static Task GetDiveLogsByIds(
        this ISyncCloudService cloud, IReadOnlyList<string> ids, Action<IReadOnlyList<DiveLog>, IReadOnlyList<string>?> onSuccess, Action<int, string?> onFailure)
        => cloud.GetDiveLogsByIdsAsync(ids).Then(result => onSuccess(result.DiveLogs, result.UnprocessedIds), onFailure);

    public static Task GetDiveLogDetailsByIds(
        this ISyncCloudService cloud, IReadOnlyList<string> ids, Action<IReadOnlyList<DiveLogDetails>, IReadOnlyList<string>?> onSuccess, Action<int, string?> onFailure)
        => cloud.GetDiveLogDetailsByIdsAsync(ids).Then(result => onSuccess(result.DiveLogDetails, result.UnprocessedIds), onFailure);

    public static Task GetDeletesByIds(this ISyncCloudService cloud, IReadOnlyList<string> ids, Action<IReadOnlyList<DeletedLogs>> onSuccess, Action<int, string?> onFailure)
        => cloud.GetDeletesByIdsAsync(ids).Then(result => onSuccess(result.Deletes), onFailure);

    // Without metadata these call nobody.

    public static Task SetDiveLogs(
        this ISyncCloudService cloud,
        string? syncToken,
        ILocalCache cache,
        IReadOnlyList<SyncV3Metadata>? syncMetadatas,
        IReadOnlyList<DiveLog> diveLogs,
        Action<DateTime, IReadOnlyList<string>?> onSuccess,
        Action<int, string?> onFailure)
    {
        // The ids of the dives must differ, since ToDictionary throws on a duplicate. That happens
        // before Set looks at the metadata, and it reaches the caller as an exception and not
        // through onFailure.
        var dives = diveLogs.ToDictionary(DiveLogSerialNumberUtil.GetDiveID);
        return Set(syncMetadatas, metadatas => cloud.SetDiveLogsAsync(syncToken, metadatas, Read), onSuccess, onFailure);

        // Loads the samples from the cache when the upload asks for a dive, not for all dives up
        // front, and puts them into the caller's object. An id that has metadata but no dive in
        // the list gives null, which means there is nothing to send for it.
        DiveLog? Read(string id)
        {
            if (dives.GetValueOrDefault(id) is not { } dive) return null;
            dive.DiveLogSamples = cache.GetRawDiveLogRecords(id);
            return dive;
        }
    }

    public static Task SetDiveLogDetails(
        this ISyncCloudService cloud,
        string? syncToken,
        IReadOnlyList<SyncV3Metadata>? syncMetadatas,
        IReadOnlyList<DiveLogDetails> details,
        Action<DateTime, IReadOnlyList<string>?> onSuccess,
        Action<int, string?> onFailure)
        => Set(syncMetadatas, metadatas => cloud.SetDiveLogDetailsAsync(syncToken, metadatas, details), onSuccess, onFailure);

    public static Task SetDeletes(
        this ISyncCloudService cloud,
        string? syncToken,
        IReadOnlyList<SyncV3Metadata>? syncMetadatas,
        IReadOnlyList<DeletedLogs> deletes,
        Action<DateTime, IReadOnlyList<string>?> onSuccess,
        Action<int, string?> onFailure)
        => Set(syncMetadatas, metadatas => cloud.SetDeletesAsync(syncToken, metadatas, deletes), onSuccess, onFailure);

    private static Task Set<T>(
        IReadOnlyList<SyncV3Metadata>? metadatas, Func<IReadOnlyList<SyncV3Metadata>, Task<T>> set, Action<DateTime, IReadOnlyList<string>?> onSuccess, Action<int, string?> onFailure)
        where T : SetResult
    {
        // The metadata decides whether anything is sent: three details with null or empty metadata
        // cause no call. onSuccess then runs before this method returns, with DateTime.MinValue,
        // which is no server time, and no unprocessed ids.
        if (metadatas is { Count: > 0 }) return set(metadatas).Then(result => onSuccess(result.ServerTime, result.UnprocessedIds), onFailure);
        onSuccess(DateTime.MinValue, []);
        return Task.CompletedTask;
    }

    /// <summary>
    /// Failure means an error code above zero; everything else counts as success, even when some
    /// ids were left unprocessed. An exception, be it a cancellation or one thrown by a callback,
    /// calls no further callback and comes out of the returned task.
    /// </summary>
    private static async Task Then<T>(this Task<T> call, Action<T> onSuccess, Action<int, string?> onFailure) where T : CloudResult
    {
        var result = await call;
        if (result.ErrorCode > 0) onFailure(result.ErrorCode, result.FailureMessage);
        else onSuccess(result);
    }
}
