/*
 * Uploads dives, details and deletions in batches, each together with the sync metadata that
 * belongs to it. The three public methods differ only in how a record gets its id and its JSON;
 * Put does the rest. It walks through records and metadata side by side in the order of their ids,
 * one call after the other, and hands the token of each answer to the next call. A failure is
 * thrown as SyncCallException, which End turns into the result.
 */
using Corvane.Dives;
using Corvane.LogBook.DiveSync;
using Corvane.LogBook.Store;
using Newtonsoft.Json;

namespace Corvane.LogBook.Cloud;

internal sealed partial class SyncCloudService
{
    /// <summary>
    /// The metadata doubles as the list of records, so each dive is read only when its JSON is
    /// written. Pack then empties the samples and details of the very object that read returned.
    /// </summary>
    public Task<SetDiveLogsResult> SetDiveLogsAsync(
        string? syncToken, IReadOnlyList<SyncV3Metadata> syncMetadatas, Func<string, DiveLog?> read, CancellationToken cancellation = default)
        => Put<SyncV3Metadata, SetDiveLogsResult>(
            DiveRecordKind.DiveLogs,
            syncToken,
            syncMetadatas,
            syncMetadatas,
            metadata => metadata.Id,
            metadata => read(metadata.Id) is { } dive ? DiveLogWithCompressedRecords.Pack(dive).ToJson(Formatting.None, PlainWithLongs) : null,
            left => Tell(syncMetadatas.Count - left, syncMetadatas.Count, ProgressEvent.CLOUDSYNC_SEND),
            cancellation);

    public Task<SetDiveLogDetailsResult> SetDiveLogDetailsAsync(
        string? syncToken, IReadOnlyList<SyncV3Metadata> syncMetadatas, IReadOnlyList<DiveLogDetails> details, CancellationToken cancellation = default)
        => Put<DiveLogDetails, SetDiveLogDetailsResult>(
            DiveRecordKind.Details, syncToken, syncMetadatas, details, details => details.DiveID, details => details.ToJson(Formatting.None, PlainWithLongsAndTimes), null, cancellation);

    public Task<SetDeletesResult> SetDeletesAsync(
        string? syncToken, IReadOnlyList<SyncV3Metadata> syncMetadatas, IReadOnlyList<DeletedLogs> deletes, CancellationToken cancellation = default)
        => Put<DeletedLogs, SetDeletesResult>(
            DiveRecordKind.Deletes, syncToken, syncMetadatas, deletes, delete => delete.DiveID, delete => delete.ToJson(Formatting.None, PlainWithLongsAndTimes), null, cancellation);

    /// <summary>
    /// Sends records and what sync knows of them, both in the order of their ids, until all that sync knows is sent. Also when
    /// there is nothing to send, the cloud is called once.
    /// </summary>
    /// <param name="write">Makes JSON of a record, on any thread; none when there is nothing to send.</param>
    /// <param name="tellLeft">Hears after each call how many sync records are left.</param>
    private Task<TResult> Put<T, TResult>(
        DiveRecordKind kind,
        string? token,
        IReadOnlyList<SyncV3Metadata> syncMetadatas,
        IReadOnlyList<T> records,
        Func<T, string> getId,
        Func<T, string?> write,
        Action<int>? tellLeft,
        CancellationToken cancellation) where TResult : SetResult, new() => End(async end =>
    {
        var function = kind.Put;
        // Ordinal, like the records below: the heads of both lists must match, because metadata is
        // taken by position and not looked up by id.
        var left = syncMetadatas.OrderBy(metadata => metadata.Id, StringComparer.Ordinal).ToList();
        var (unprocessed, tooLarge) = (new List<string>(), new List<string>());
        PutRecordsResponse answer;
        await using var batches = UploadBatch.Cut([.. records.OrderBy(getId, StringComparer.Ordinal)], kind.RecordsPerUpload, getId, write, end).GetAsyncEnumerator(end);
        do
        {
            // Records can run out before the metadata does, and the rest then goes with empty
            // batches. Sixty sync records of details without any details take three calls, with
            // 25, 25 and 10.
            var batch = await batches.MoveNextAsync() ? batches.Current : UploadBatch.Empty;
            // Other installations would look for a record of which they hear.
            left.RemoveAll(metadata => batch.TooLarge.Contains(metadata.Id) || batch.Missing.Contains(metadata.Id));
            tooLarge.AddRange(batch.TooLarge);
            // A batch cut short by size takes only as much metadata as it has records. If 10 of 25
            // records fit, 10 sync records go along and the other 15 wait for their records in
            // later batches.
            var metadatas = left.Take(batch.IsCutBySize ? batch.Records.Count : kind.RecordsPerUpload).ToArray();
            left.RemoveRange(0, metadatas.Length);

            // The records are JSON already and are joined as they are; serializing them again
            // would turn them into quoted strings.
            var payload = $$"""
                {"Token":{{token.ToJson(Formatting.None, Plain)}},"{{kind.Records}}":[{{string.Join(',', batch.Records)}}],"SyncV3MetaDatas":{{metadatas.ToJson(Formatting.None, Plain)}},"UserID":{{_calls.UserId.ToJson()}}}
                """;
            var start = MachinePorts.Clock.GetTimestamp();
            answer = Read<PutRecordsResponse>(function, await _calls.Invoke(function.Name, payload, end))
                ?? throw Failure(function, function.Unreadable, "The answer is empty.");
            LogManager.Trace($"Sending to cloud took {MachinePorts.Clock.GetElapsedTime(start)}", LogManager.LOGLEVEL.DEBUG);
            // Batches sent before this one stay in the cloud, but the result then holds only the
            // error and not their unprocessed ids.
            if (answer.ErrorCode > 0) throw Failure(function, answer.ErrorCode, answer.ErrorMessage);
            if (answer.UnprocessedItems is { Count: > 0 } items)
            {
                LogManager.Trace($"{function.Name} left out {items.Count} records.", LogManager.LOGLEVEL.ERROR);
                unprocessed.AddRange(items);
            }

            token = answer.Token;
            tellLeft?.Invoke(left.Count);
        }
        while (left.Count > 0);
        // Ids that were too large stand in both lists, so UnprocessedIds alone names all that did
        // not arrive. The server time is that of the last answer.
        return new TResult { ServerTime = answer.ServerUpdateTime, UnprocessedIds = [.. tooLarge, .. unprocessed], TooLargeIds = tooLarge };
    }, cancellation);
}
