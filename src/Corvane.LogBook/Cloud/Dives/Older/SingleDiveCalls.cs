/*
 * Sends, fetches and deletes dives with cloud functions that take no sync token. Dives travel one
 * to a call through ForEach, which starts the calls together, while summaries, details and
 * deletions go in a single call each. Both ways run inside SessionCalls, whose token ends them
 * with the session or with the caller's own cancellation. A call that fails, or whose JSON cannot
 * be read, becomes null in Call or Read, and the public methods turn that null into a missing
 * item, a null or false.
 */
using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Store;
using Newtonsoft.Json;

namespace Corvane.LogBook.Cloud;

/// <summary>
/// The older calls, which know no sync: one for each dive, all at the same time. They run in the session of an account and end
/// with it.
/// </summary>
internal sealed class SingleDiveCalls(LambdAuthLogin login, AccountSession session)
{
    private static readonly JsonConverter Plain = new StripEmptyStringJsonConverter();

    private readonly SessionCalls _calls = new(login, session);

    /// <summary>Answers the ids of the dives that have arrived.</summary>
    public Task<IReadOnlyList<string>> PutDiveLogs(IReadOnlyList<DiveLog> diveLogs, CancellationToken cancellation = default)
    {
        // Checked before anything is sent, so one dive without samples stops the whole list and no
        // part of it is uploaded.
        if (diveLogs.Any(dive => dive.DiveLogSamples is null)) throw new ArgumentException("Dives must have records. You can't put it on the cloud if it has no records.");
        return ForEach(diveLogs, async (dive, end) =>
        {
            // A new dive carries only the parts wanted here, because samples and details go as
            // payload members of their own. The caller's dive keeps both, unlike after
            // DiveLogWithCompressedRecords.Pack, which empties them.
            var diveLog = new DiveLog { DiveLogHeader = dive.DiveLogHeader, DiveLogFooter = dive.DiveLogFooter, FinalLog = dive.FinalLog, FileName = dive.FileName };
            var records = dive.DiveLogSamples.ToJson(Formatting.None, Plain).ToCompressedString();
            var payload = new { diveLog, records, details = dive.DiveLogDetails, userID = _calls.UserId }.ToJson(Formatting.None, Plain);
            return await Call("PutDiveLog", payload, end) is null ? null : DiveLogSerialNumberUtil.GetDiveID(dive);
        }, cancellation);
    }

    /// <summary>Leaves out dives that the cloud does not have, or that cannot be read.</summary>
    public Task<IReadOnlyList<DiveLog>> GetDiveLogs(IReadOnlyList<string> ids, CancellationToken cancellation = default) => ForEach(ids, async (id, end) =>
    {
        var answer = Read<GetDiveLogResponse>(await Call("GetDiveLog", new { diveID = id, userID = _calls.UserId }.ToJson(Formatting.Indented, Plain), end));
        // When the call failed or was unreadable, answer is null and so is the dive handed over.
        // Unpack then catches its own exception and gives null, which ForEach drops.
        if (new DiveLogWithCompressedRecords(answer?.records, answer?.diveLog).Unpack() is not { } dive) return null;
        dive.DiveLogSamples = [.. dive.DiveLogSamples.OrderBy(sample => sample.Time)];
        return DiveLogMetaDataResolver.EnsureDiveTimeIsInSeconds(dive);
    }, cancellation);

    /// <summary>None when the call failed.</summary>
    public Task<GetDiveLogSummariesResponse.Data?> GetDiveLogSummaries(DateTime since, CancellationToken cancellation = default) => _calls.Run(async end =>
        Read<GetDiveLogSummariesResponse>(await Call("GetDiveSummaries", new { since, userID = _calls.UserId }.ToJson(Formatting.Indented, Plain), end))?.data, cancellation);

    /// <summary>None when the call failed.</summary>
    public Task<IReadOnlyList<DiveLogDetails>?> GetDiveDetails(IReadOnlyList<string> ids, CancellationToken cancellation = default) => _calls.Run(async end =>
        Read<GetDiveDetailsResponse>(await Call("GetDiveDetails", new { diveIDs = ids, userID = _calls.UserId }.ToJson(Formatting.Indented, Plain), end))?.data, cancellation);

    /// <summary>Answers whether they have arrived.</summary>
    public Task<bool> PutDiveDetails(IReadOnlyList<DiveLog> diveLogs, CancellationToken cancellation = default)
    {
        // Writes the id into the caller's own details objects, so that each one names its dive
        // once it is apart from it. It must come before ToJson, which runs through the lazy
        // Select.
        foreach (var dive in diveLogs) dive.DiveLogDetails.DiveID = DiveLogSerialNumberUtil.GetDiveID(dive);
        var payload = new { DiveLogDetails = diveLogs.Select(dive => dive.DiveLogDetails), UserID = _calls.UserId }
            .ToJson(Formatting.Indented, Plain, new SyncTimeConverter(), new LongToStringJsonConverter());
        return _calls.Run(async end => await Call("PutDiveDetails", payload, end) is not null, cancellation);
    }

    /// <summary>Answers whether they are gone.</summary>
    public Task<bool> DeleteDiveLogs(IReadOnlyList<string> ids, CancellationToken cancellation = default)
    {
        // With no ids there is nothing to delete, which counts as success without a call.
        if (ids.Count == 0) return Task.FromResult(true);
        // One time is taken for the whole list, so all deletions of a request carry the same
        // timestamp.
        var now = MachinePorts.Clock.GetUtcNow().UtcDateTime.RemoveMs();
        var payload = new { deleteEvents = ids.Select(id => new { DiveID = id, Timestamp = now }), userID = _calls.UserId }.ToJson(Formatting.Indented, Plain);
        return _calls.Run(async end => await Call("DeleteDiveLogs", payload, end) is not null, cancellation);
    }

    /// <summary>
    /// WhenAll keeps the order of the items and OfType drops the nulls: if the second of three
    /// dives fails, the first and third come back in that order. An exception from one call, unlike
    /// a null, fails the whole list.
    /// </summary>
    private Task<IReadOnlyList<TResult>> ForEach<T, TResult>(IReadOnlyList<T> items, Func<T, CancellationToken, Task<TResult?>> call, CancellationToken cancellation) where TResult : class
        => _calls.Run<IReadOnlyList<TResult>>(async end => [.. (await Task.WhenAll(items.Select(item => call(item, end)))).OfType<TResult>()], cancellation);

    /// <summary>None when it failed.</summary>
    private async Task<string?> Call(string function, string payload, CancellationToken end)
    {
        var result = await _calls.Invoke(function, payload, end);
        return result.succeeded ? result.responseObject : null;
    }

    /// <summary>
    /// A null answer stays null without being parsed. Only JSON errors are caught here; other
    /// exceptions reach the caller.
    /// </summary>
    private static T? Read<T>(string? answer) where T : class
    {
        try
        {
            return answer?.FromStrippedJson<T>();
        }
        catch (JsonException ex)
        {
            LogManager.Trace($"{typeof(T).Name} cannot be read: {ex.Message}", LogManager.LOGLEVEL.ERROR);
            return null;
        }
    }

    private sealed record GetDiveLogResponse(DiveLog? diveLog, string? records);

    private sealed record GetDiveDetailsResponse(IReadOnlyList<DiveLogDetails>? data);
}
