using Corvane.LogBook.Accounts;
using Corvane.LogBook.DiveSync;
using Corvane.LogBook.Store;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Corvane.LogBook.Cloud;

/// <inheritdoc cref="ISyncRawLogs"/>
internal sealed class CloudServiceLogDataLambda(LambdAuthLogin login, AccountSession session) : ISyncRawLogs
{
    public const int READ_LIMIT = 80;
    public const int WRITE_CAPACITY = 20;

    /// <summary>The code of a log that no call can carry.</summary>
    public const int TooLarge = 3032;

    /// <summary>Stands for a log whose entry cannot be read: it is left alone, like one that only a later installation can read.</summary>
    private const string UnreadableFormat = "unreadable";

    private const string LAMBDA_TARGET = ":PROD-2-8-4";
    private const string LambdaGetLogDataAlias = "GetLogData" + LAMBDA_TARGET;
    private const string LambdaPutLogDataAlias = "PutLogdata" + LAMBDA_TARGET;

    // As the reasons of a failure name them.
    private const string Get = "GETLOGDATA";
    private const string Put = "PUTLOGDATA";

    private static readonly JsonConverter[] Plain = [new StripEmptyStringJsonConverter(), new LongToStringJsonConverter()];

    private readonly SessionCalls _calls = new(login, session);

    public Task<GetLogDataResponse> GetLogDataSyncInfoAsync(CancellationToken cancellation = default) => _calls.Run(async end =>
    {
        string[] fields = [nameof(log_data.log_id), nameof(log_data.format), nameof(log_data.created_unixtime), nameof(log_data.modified_unixtime)];
        var payload = new { logIds = Array.Empty<string>(), requestSyncToken = true, selectFields = fields, conditions = Array.Empty<string>() };
        var result = await _calls.Invoke(LambdaGetLogDataAlias, payload.ToJson(Formatting.None, Plain), end);
        // The others are synced all the same. Nobody replaces a log of which it isn't known whether it is the better one.
        return Read(result, Get, json => BadRecords.LeaveOut(
            json, nameof(GetLogDataResponse.Logs), rest => rest.FromJson<GetLogDataResponse>(), one => one.FromJson<LogDataDTO>(),
            bad => new JObject { [nameof(log_data.log_id)] = $"{bad.SelectToken(nameof(log_data.log_id))}", [nameof(log_data.format)] = UnreadableFormat }));
    }, cancellation);

    public Task<IReadOnlyList<GetLogDataResponse>> GetLogDataAsyncTask(
        IReadOnlyList<string> logIds, Action<GetLogDataResponse, int, int>? onProgress = null, CancellationToken cancellation = default) => _calls.Run<IReadOnlyList<GetLogDataResponse>>(async end =>
    {
        var (answers, asked) = (new List<GetLogDataResponse>(), 0);
        await logIds.ReadInBatches(READ_LIMIT, async batch =>
        {
            var result = await _calls.Invoke(LambdaGetLogDataAlias, new { logIds = batch, selectFields = Array.Empty<string>() }.ToJson(), end);
            if (result.Call!.IsTooLarge && batch.Length > 1) return true;
            var answer = result.Call.IsTooLarge ? LeaveOut(batch[0]) : Read(result, Get, ReadGoodLogs);
            answers.Add(answer);
            if (answer.ErrorCode == 0) onProgress?.Invoke(answer, asked, logIds.Count);
            asked += batch.Length;
            return false;
        });
        return answers;
    }, cancellation);

    public Task<IReadOnlyList<PutLogDataResponse>> PutLogData(
        IReadOnlyList<string> logIds, Func<string, LogDataDTO?> read, int batchSize = WRITE_CAPACITY, Action<int, int>? onProgress = null, CancellationToken cancellation = default)
    {
        ArgumentOutOfRangeException.ThrowIfLessThan(batchSize, 1);
        if (batchSize > WRITE_CAPACITY) throw new ArgumentException($"CloudService.PutLogData: Write capacity exceeded {batchSize}/{WRITE_CAPACITY}");
        return _calls.Run<IReadOnlyList<PutLogDataResponse>>(async end =>
        {
            var (answers, sent) = (new List<PutLogDataResponse>(), 0);
            await foreach (var batch in UploadBatch.Cut(logIds, batchSize, id => id, id => read(id)?.ToJson(Formatting.None, Plain), end))
            {
                answers.AddRange(batch.TooLarge.Select(id => new PutLogDataResponse { ErrorCode = TooLarge, ErrorMessage = $"{Put}_TOO_LARGE[{id}]", TooLargeId = id }));
                if (batch.Records.Count > 0)
                {
                    var result = await _calls.Invoke(LambdaPutLogDataAlias, $$"""{"LogDatas":[{{string.Join(',', batch.Records)}}]}""", end);
                    answers.Add(Read<PutLogDataResponse>(result, Put));
                    onProgress?.Invoke(sent, logIds.Count);
                }

                sent += batch.Records.Count + batch.TooLarge.Count + batch.Missing.Count;
            }

            return answers;
        }, cancellation);
    }

    private static GetLogDataResponse LeaveOut(string id)
    {
        LogManager.Trace($"{id} is too large to come from the cloud.", LogManager.LOGLEVEL.ERROR);
        return new() { HasBadLogs = true };
    }

    /// <summary>An answer that failed, or cannot be read, has a code and says why.</summary>
    /// <param name="call">The name of the function, for support.</param>
    /// <param name="readRest">Reads an answer that cannot be read as a whole.</param>
    private static T Read<T>(LambdaResult result, string call, Func<string, T?>? readRest = null) where T : LogDataResponse, new()
    {
        if (!result.succeeded) return new() { ErrorCode = UserVisibleErrorCodes.LAMBDA_INVOKE_ERROR_10, ErrorMessage = $"{call}_SERVER_ERROR[{result.FailureMessage}]" };
        try
        {
            return result.responseObject.FromJson<T>() ?? throw new JsonSerializationException("The answer is empty.");
        }
        catch (JsonException ex)
        {
            return readRest?.Invoke(result.responseObject)
                ?? new() { ErrorCode = UserVisibleErrorCodes.JSON_PARSE_FAIL_10, ErrorMessage = $"{call}_PARSE_ERROR", Exception = ex.ToString() };
        }
    }

    private static GetLogDataResponse? ReadGoodLogs(string json)
        => BadRecords.LeaveOut(json, nameof(GetLogDataResponse.Logs), rest => rest.FromJson<GetLogDataResponse>(), one => one.FromJson<LogDataDTO>()) is { } rest
            ? rest with { HasBadLogs = true }
            : null;
}
