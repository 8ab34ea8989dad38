using Corvane.LogBook.Accounts;
using Corvane.LogBook.DiveSync;
using Corvane.LogBook.Store;
using Newtonsoft.Json;

namespace Corvane.LogBook.Cloud;

/// <inheritdoc cref="ISyncRawLogs"/>
internal sealed class CloudServiceLogDataLambda(LambdAuthLogin login, AccountSession session) : ISyncRawLogs
{
    public const int READ_LIMIT = 80;
    public const int WRITE_CAPACITY = 20;

    /// <summary>The code of a log that no call can carry.</summary>
    public const int TooLarge = 3032;

    private const string LAMBDA_TARGET = ":PROD-2-8-4";
    private const string LambdaGetLogDataAlias = "GetLogData" + LAMBDA_TARGET;
    private const string LambdaPutLogDataAlias = "PutLogdata" + LAMBDA_TARGET;

    private static readonly JsonConverter[] Plain = [new StripEmptyStringJsonConverter(), new LongToStringJsonConverter()];

    private readonly SessionCalls _calls = new(login, session);

    public Task<GetLogDataResponse?> GetLogDataSyncInfoAsync(CancellationToken cancellation = default) => _calls.Run(async end =>
    {
        string[] fields = [nameof(log_data.log_id), nameof(log_data.format), nameof(log_data.created_unixtime), nameof(log_data.modified_unixtime)];
        var payload = new { logIds = Array.Empty<string>(), requestSyncToken = true, selectFields = fields, conditions = Array.Empty<string>() };
        var result = await _calls.Invoke(LambdaGetLogDataAlias, payload.ToJson(Formatting.None, Plain), end);
        return ReadOrNone<GetLogDataResponse>(result);
    }, cancellation);

    public Task<IReadOnlyList<GetLogDataResponse>> GetLogDataAsyncTask(
        IReadOnlyList<string> logIds, Action<GetLogDataResponse, int, int>? onProgress = null, CancellationToken cancellation = default) => _calls.Run<IReadOnlyList<GetLogDataResponse>>(async end =>
    {
        var (answers, asked) = (new List<GetLogDataResponse>(), 0);
        await logIds.ReadInBatches(READ_LIMIT, async batch =>
        {
            var result = await _calls.Invoke(LambdaGetLogDataAlias, new { logIds = batch, selectFields = Array.Empty<string>() }.ToJson(), end);
            if (result.Call!.IsTooLarge && batch.Length > 1) return true;
            var answer = Read(result);
            answers.Add(answer);
            if (answer.ErrorCode == 0) onProgress?.Invoke(answer, asked, logIds.Count);
            asked += batch.Length;
            return false;
        });
        return answers;
    }, cancellation);

    public Task<IReadOnlyList<PutLogDataResponse?>> PutLogData(
        IReadOnlyList<string> logIds, Func<string, LogDataDTO?> read, int batchSize = WRITE_CAPACITY, Action<int, int>? onProgress = null, CancellationToken cancellation = default)
    {
        ArgumentOutOfRangeException.ThrowIfLessThan(batchSize, 1);
        if (batchSize > WRITE_CAPACITY) throw new ArgumentException($"CloudService.PutLogData: Write capacity exceeded {batchSize}/{WRITE_CAPACITY}");
        return _calls.Run<IReadOnlyList<PutLogDataResponse?>>(async end =>
        {
            var (answers, sent) = (new List<PutLogDataResponse?>(), 0);
            await foreach (var batch in UploadBatch.Cut(logIds, batchSize, id => id, id => read(id)?.ToJson(Formatting.None, Plain), end))
            {
                answers.AddRange(batch.TooLarge.Select(id => new PutLogDataResponse { ErrorCode = TooLarge, ErrorMessage = $"PUTLOGDATA_TOO_LARGE[{id}]" }));
                if (batch.Records.Count > 0)
                {
                    var result = await _calls.Invoke(LambdaPutLogDataAlias, $$"""{"LogDatas":[{{string.Join(',', batch.Records)}}]}""", end);
                    answers.Add(ReadOrNone<PutLogDataResponse>(result));
                    onProgress?.Invoke(sent, logIds.Count);
                }

                sent += batch.Records.Count + batch.TooLarge.Count + batch.Missing.Count;
            }

            return answers;
        }, cancellation);
    }

    /// <summary>What cannot be read is no answer.</summary>
    private static T? ReadOrNone<T>(LambdaResult result) where T : class
    {
        try
        {
            return result.responseObject.FromJson<T>();
        }
        catch (JsonException ex)
        {
            LogManager.Trace($"An answer about raw logs cannot be read: {ex.Message}", LogManager.LOGLEVEL.ERROR);
            return null;
        }
    }

    private static GetLogDataResponse Read(LambdaResult result)
    {
        if (!result.succeeded) return new() { ErrorCode = UserVisibleErrorCodes.LAMBDA_INVOKE_ERROR_10, ErrorMessage = $"GETLOGDATA_SERVER_ERROR[{result.FailureMessage}]" };
        try
        {
            return result.responseObject.FromJson<GetLogDataResponse>() ?? throw new JsonSerializationException("The answer is empty.");
        }
        catch (JsonException ex)
        {
            return new() { ErrorCode = UserVisibleErrorCodes.JSON_PARSE_FAIL_10, ErrorMessage = "GETLOGDATA_PARSE_ERROR", Exception = ex.ToString() };
        }
    }
}
