using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveSync;

/// <summary>The raw logs that the cloud keeps for one account. Calls end with the account's session; one that fails stops no other.</summary>
internal interface ISyncRawLogs
{
    /// <summary>What sync compares of all raw logs. When the call failed, the answer has a code.</summary>
    Task<GetLogDataResponse> GetLogDataSyncInfoAsync(CancellationToken cancellation = default);

    /// <summary>Whole logs, in one answer for each call. One that failed has a code, and its logs were not read.</summary>
    /// <param name="onProgress">Hears each answer that was read, how many ids were asked for before, and how many there are.</param>
    Task<IReadOnlyList<GetLogDataResponse>> GetLogDataAsyncTask(
        IReadOnlyList<string> logIds, Action<GetLogDataResponse, int, int>? onProgress = null, CancellationToken cancellation = default);

    /// <summary>Sends logs, and has an answer for each call. One that failed has a code, and so has a log that is too large.</summary>
    /// <param name="read">Gets a log by its id, on any thread, shortly before it is sent. None for one that is not to be sent after all.</param>
    /// <param name="onProgress">Hears after each call how many logs came before it, and how many there are.</param>
    Task<IReadOnlyList<PutLogDataResponse>> PutLogData(
        IReadOnlyList<string> logIds, Func<string, LogDataDTO?> read, int batchSize, Action<int, int>? onProgress = null, CancellationToken cancellation = default);
}
