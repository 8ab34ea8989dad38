/*
 * Fetches sync metadata, dives, details and deletions for one session and reports each outcome as
 * a CloudResult. Every public method runs its work in End, which turns exceptions other than
 * cancellation into an error code and a message. Inside, GetMetadataSince makes a single call,
 * while GetByIds splits the ids into batches and hands each answer to a callback that collects it.
 * Both read answers with Read, which throws SyncCallException with the code that the SyncFunction
 * has for that kind of failure.
 */
using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.DiveSync;
using Corvane.LogBook.Store;
using Newtonsoft.Json;

namespace Corvane.LogBook.Cloud;

/// <summary>
/// The cloud side of dive sync for the account of one session: its calls run in the session and end with it. What takes more
/// than one call goes through them one after the other, and the first that fails ends it.
/// </summary>
internal sealed partial class SyncCloudService(LambdAuthLogin login, AccountSession session) : ISyncCloudService, IProgressProvider
{
    /// <summary>
    /// The most ids in one request: 250 ids make batches of 100, 100 and 50. Batches shrink further
    /// when an answer is too large.
    /// </summary>
    private const int IdsPerCall = 100;

    private static readonly JsonConverter[] Plain = [new StripEmptyStringJsonConverter()];
    private static readonly JsonConverter[] PlainWithLongs = [.. Plain, new LongToStringJsonConverter()];
    private static readonly JsonConverter[] PlainWithLongsAndTimes = [.. PlainWithLongs, new SyncTimeConverter()];

    private readonly SessionCalls _calls = new(login, session);

    /// <summary>How many dives have come or gone. Comes on the main thread.</summary>
    public event EventHandler<ProgressEvent>? Progress;

    public Task<GetSyncV3MetadataResult> GetDiveLogSyncMetadataSinceAsync(DateTime sinceDateTime, CancellationToken cancellation = default)
        => GetMetadataSince(DiveRecordKind.DiveLogs, new { since = sinceDateTime, userID = _calls.UserId }, null, cancellation);

    public Task<GetSyncV3MetadataResult> GetDiveLogDetailsSyncMetadataSinceAsync(DateTime sinceDateTime, CancellationToken cancellation = default)
        => GetMetadataSince(DiveRecordKind.Details, new { since = sinceDateTime, userID = _calls.UserId, netversion = LambdAuthLogin.NetVersion }, null, cancellation);

    public Task<GetSyncV3MetadataResult> GetDeleteSyncMetadataSinceAsync(DateTime sinceDateTime, CancellationToken cancellation = default)
        => GetMetadataSince(DiveRecordKind.Deletes, new { since = sinceDateTime, userID = _calls.UserId }, null, cancellation);

    /// <summary>
    /// Asks for another account than the session's: the given credentials supply both the user id
    /// in the payload and the sign-in. The session still bounds how long the call may run.
    /// </summary>
    public Task<GetSyncV3MetadataResult> GetDiveLogSyncMetadataSinceAsync(
        ServiceCredentials credentials, DateTime sinceDateTime, CancellationToken cancellation = default)
        => GetMetadataSince(DiveRecordKind.DiveLogs, new { since = sinceDateTime, userID = credentials.IdentityId }, credentials, cancellation);

    public Task<GetDiveLogsByIdsResult> GetDiveLogsByIdsAsync(IReadOnlyList<string> ids, CancellationToken cancellation = default) => End(async end =>
    {
        // Decoded while the next ones are on the line.
        var dives = new List<Task<List<DiveLog>>>();
        var unprocessed = await GetByIds<GetDiveLogsByIDsResponse>(DiveRecordKind.DiveLogs, ids, ids => new { diveIDs = ids, userID = _calls.UserId }, (answer, asked) =>
        {
            // AsOrdered here and WhenAll below keep the dives in the order of the answers,
            // although batches are decoded at the same time. A dive that Unpack cannot read comes
            // back as null and is dropped by OfType, without an entry in UnprocessedIds.
            dives.Add(Task.Run(() => (answer.DiveLogResponses ?? []).AsParallel().AsOrdered().Select(response => response?.Unpack()).OfType<DiveLog>().ToList(), end));
            // Counts ids asked for, not dives received or decoded, so 250 ids normally report 100,
            // 200 and 250.
            Tell(asked, ids.Count, ProgressEvent.CLOUDSYNC_RECEIVE);
        }, end);
        return new GetDiveLogsByIdsResult { DiveLogs = [.. (await Task.WhenAll(dives)).SelectMany(batch => batch)], UnprocessedIds = unprocessed };
    }, cancellation);

    public Task<GetDiveLogDetailsByIdsResult> GetDiveLogDetailsByIdsAsync(IReadOnlyList<string> ids, CancellationToken cancellation = default) => End(async end =>
    {
        var details = new List<DiveLogDetails>();
        // The last argument is used only when the answer as a whole fails to parse, so that one
        // bad record need not cost the other details of the batch.
        var unprocessed = await GetByIds<GetDiveLogDetailsByIDsResponse>(
            DiveRecordKind.Details, ids, ids => new { DiveIDs = ids, UserID = _calls.UserId }, (answer, _) => details.AddRange(answer.DiveLogDetails ?? []), end,
            json => BadRecords.LeaveOut(
                json, nameof(GetDiveLogDetailsByIDsResponse.DiveLogDetails), rest => rest.FromStrippedJson<GetDiveLogDetailsByIDsResponse>(), one => one.FromStrippedJson<DiveLogDetails>()));
        // Entries that are null or have no id cannot be matched to a dive. They must go before the
        // next step, which touches each entry that is left.
        details.RemoveAll(one => string.IsNullOrEmpty(one?.DiveID));
        details.ForEach(DetailsMerge.Complete);
        return new GetDiveLogDetailsByIdsResult { DiveLogDetails = details, UnprocessedIds = unprocessed };
    }, cancellation);

    public Task<GetDeletesByIdsResult> GetDeletesByIdsAsync(IReadOnlyList<string> ids, CancellationToken cancellation = default) => End(async end =>
    {
        var deletes = new List<DeletedLogs>();
        await GetByIds<GetDeletesByIDsResponse>(
            DiveRecordKind.Deletes, ids, ids => new { DiveIDs = ids, UserID = _calls.UserId }, (answer, _) => deletes.AddRange(answer.Deletes ?? []), end);
        return new GetDeletesByIdsResult { Deletes = deletes };
    }, cancellation);

    private Task<GetSyncV3MetadataResult> GetMetadataSince(DiveRecordKind kind, object payload, ServiceCredentials? credentials, CancellationToken cancellation) => End(async end =>
    {
        var function = kind.GetMetadataSince;
        var result = await _calls.Invoke(function.Name, payload.ToJson(Formatting.Indented, Plain), end, credentials);
        // Read has already thrown for a failed call or broken JSON, so null here means an answer
        // that parsed to nothing. An answer with an error message gets the Refused code instead.
        var answer = Read<SyncV3MetadataSinceResponse>(function, result) ?? throw new SyncCallException(function.Empty, "The response from Amazon was null :(");
        if (answer.errorMessage is not null) throw new SyncCallException(function.Refused, answer.errorMessage);
        return new GetSyncV3MetadataResult { Token = answer.Token, SyncV3Metadata = answer.SyncV3Metadata };
    }, cancellation);

    /// <summary>Answers the ids that the cloud left out.</summary>
    /// <param name="use">Gets each answer, and how many ids were asked for by then.</param>
    /// <param name="readRest">Reads an answer that cannot be read as a whole.</param>
    private async Task<IReadOnlyList<string>> GetByIds<TAnswer>(
        DiveRecordKind kind, IReadOnlyList<string> ids, Func<string[], object> makePayload, Action<TAnswer, int> use, CancellationToken cancellation,
        Func<string, TAnswer?>? readRest = null)
        where TAnswer : GetByIDsResponse
    {
        var function = kind.GetByIds;
        var (unprocessed, asked) = (new List<string>(), 0);
        // The callback's answer steers ReadInBatches: true has the batch asked again in two parts,
        // the larger first. A batch of 100 becomes 50 and 50, and one of 5 becomes 3 and 2, down
        // to single ids if need be.
        await ids.ReadInBatches(IdsPerCall, async batch =>
        {
            var result = await _calls.Invoke(function.Name, makePayload(batch).ToJson(Formatting.Indented, Plain), cancellation);
            // Must come before Read, which throws for a call that did not succeed and would end
            // the whole run instead of splitting the batch.
            if (result.Call!.IsTooLarge)
            {
                // Nothing is noted for a batch that will be split, since its ids are asked for
                // again and would be counted twice. Only a single id is given up: it goes to the
                // unprocessed ones and counts as asked for. ReadInBatches does not split a batch
                // of one, so true ends it there.
                if (batch.Length > 1) return true;
                LogManager.Trace($"{batch[0]} is too large to come from the cloud.", LogManager.LOGLEVEL.ERROR);
                unprocessed.AddRange(batch);
                asked++;
                return true;
            }

            var answer = Read(function, result, readRest) ?? throw Failure(function, function.Empty, "The response from Amazon was null :'(");
            if (answer.ErrorCode > 0) throw Failure(function, answer.ErrorCode, answer.ErrorMessage);
            unprocessed.AddRange(answer.UnprocessedIds ?? []);
            use(answer, asked += batch.Length);
            return false;
        });
        return unprocessed;
    }

    /// <summary>Runs a whole call, whose failure becomes its result.</summary>
    private async Task<T> End<T>(Func<CancellationToken, Task<T>> work, CancellationToken cancellation) where T : CloudResult, new()
    {
        // Cancellation is the one exception that passes through, so callers must expect it beside
        // the error codes. A SyncCallException keeps its own code and any other exception gets one
        // general code. In both cases the result is a new object, and what earlier batches brought
        // is lost.
        try
        {
            return await _calls.Run(work, cancellation);
        }
        catch (SyncCallException failure)
        {
            return new() { ErrorCode = failure.Code, FailureMessage = failure.Message };
        }
        catch (Exception ex) when (ex is not OperationCanceledException)
        {
            LogManager.Trace($"A call of dive sync breaks off: {ex}", LogManager.LOGLEVEL.ERROR);
            return new() { ErrorCode = UserVisibleErrorCodes.CLOUD_SERVICE_SUCCESS_EXCEPTION_1, FailureMessage = ex.Message };
        }
    }

    /// <summary>
    /// Three outcomes are possible: a value, null when the JSON itself is null, which callers must
    /// handle, or a SyncCallException. If readRest gives null too, the first parsing error is the
    /// one reported.
    /// </summary>
    private static T? Read<T>(SyncFunction function, LambdaResult result, Func<string, T?>? readRest = null)
    {
        if (!result.succeeded) throw Failure(function, function.Failed, result.FailureMessage);
        try
        {
            return result.responseObject.FromStrippedJson<T>();
        }
        catch (JsonException ex)
        {
            if (readRest is not null && readRest(result.responseObject) is { } rest) return rest;
            LogManager.Trace($"The answer of {function.Name} cannot be read: {ex.Message}", LogManager.LOGLEVEL.ERROR);
            throw Failure(function, function.Unreadable, ex.Message);
        }
    }

    /// <summary>
    /// A missing prefix or message adds no text, so functions without a FailurePrefix report the
    /// bare message.
    /// </summary>
    private static SyncCallException Failure(SyncFunction function, int code, string? message) => new(code, function.FailurePrefix + message);

    /// <summary>
    /// The handlers are looked up when the queued action runs, not when it is queued, so one that
    /// has unsubscribed by then hears nothing.
    /// </summary>
    private void Tell(int done, int all, string stage) => EventProcessor.instance.QueueEvent(() => Progress?.Invoke(this, new(stage, done, all)));
}
