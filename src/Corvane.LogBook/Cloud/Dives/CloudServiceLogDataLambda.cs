using Corvane.LogBook.Accounts;
using Corvane.LogBook.Store;
using Newtonsoft.Json;

namespace Corvane.LogBook.Cloud;

/// <summary>
/// The raw logs that the cloud keeps for the account of one session. Calls run in the session and end with it; a call that
/// fails stops no other.
/// </summary>
internal sealed class CloudServiceLogDataLambda(LambdAuthLogin login, AccountSession session)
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

    /// <summary>What sync compares of all raw logs; none when the call failed.</summary>
    public Task<GetLogDataResponse?> GetLogDataSyncInfoAsync(CancellationToken cancellation = default) => _calls.Run(async end =>
    {
        string[] fields = [nameof(log_data.log_id), nameof(log_data.format), nameof(log_data.created_unixtime), nameof(log_data.modified_unixtime)];
        var payload = new { logIds = Array.Empty<string>(), requestSyncToken = true, selectFields = fields, conditions = Array.Empty<string>() };
        var result = await _calls.Invoke(LambdaGetLogDataAlias, payload.ToJson(Formatting.None, Plain), end);
        return result.responseObject.FromJson<GetLogDataResponse>();
    }, cancellation);

    /// <summary>Whole logs, in one answer for each call. One that failed has a code, and its logs were not read.</summary>
    /// <param name="onProgress">Hears each answer that was read, how many ids were asked for before, and how many there are.</param>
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

    /// <summary>Sends logs, and has an answer for each call; none for one that failed. A log that is too large has an answer with a code.</summary>
    /// <param name="onProgress">Hears after each call how many logs came before it, and how many there are.</param>
    public Task<IReadOnlyList<PutLogDataResponse?>> PutLogData(
        IReadOnlyList<LogDataDTO> logDatas, int batchSize = WRITE_CAPACITY, Action<int, int>? onProgress = null, CancellationToken cancellation = default)
    {
        ArgumentOutOfRangeException.ThrowIfLessThan(batchSize, 1);
        if (batchSize > WRITE_CAPACITY) throw new ArgumentException($"CloudService.PutLogData: Write capacity exceeded {batchSize}/{WRITE_CAPACITY}");
        return _calls.Run<IReadOnlyList<PutLogDataResponse?>>(async end =>
        {
            var (answers, sent) = (new List<PutLogDataResponse?>(), 0);
            await foreach (var batch in UploadBatch.Cut(logDatas, batchSize, log => log.log_id, log => log.ToJson(Formatting.None, Plain), end))
            {
                answers.AddRange(batch.TooLarge.Select(id => new PutLogDataResponse { ErrorCode = TooLarge, ErrorMessage = $"PUTLOGDATA_TOO_LARGE[{id}]" }));
                if (batch.Records.Count > 0)
                {
                    var result = await _calls.Invoke(LambdaPutLogDataAlias, $$"""{"LogDatas":[{{string.Join(',', batch.Records)}}]}""", end);
                    answers.Add(result.responseObject.FromJson<PutLogDataResponse>());
                    onProgress?.Invoke(sent, logDatas.Count);
                }

                sent += batch.Records.Count + batch.TooLarge.Count;
            }

            return answers;
        }, cancellation);
    }

    public static LogDataDTO LogDataToDto(log_data log, int headerMode)
    {
        var dto = log.ToJson().FromJson<LogDataDTO>()!;
        (dto.header_mode, dto.source_device) = (headerMode, CVCApp.DeviceUniqueIdentifier);
        return dto;
    }

    /// <summary>The row without what only the cloud knows.</summary>
    public static log_data DTOToLogData(LogDataDTO dto) => dto.ToJson().FromJson<log_data>()!;

    public static LogDataSyncItem MapLogData(log_data log) => new()
    {
        log_id = log.log_id,
        format = log.format,
        created_unixtime = log.created_unixtime,
        modified_unixtime = log.modified_unixtime,
    };

    public static IReadOnlyList<LogDataSyncItem> MapSyncItemResponseToSyncItems(GetLogDataResponse response) => [.. (response.Logs ?? []).Select(MapLogData)];

    /// <summary>For a log whose changes nobody has noted yet.</summary>
    public static SyncV3Metadata MapLogDataSyncItemToSyncV3Metadata(LogDataSyncItem item) => new()
    {
        Id = item.log_id,
        LastModifiedDevice = CVCApp.DeviceUniqueIdentifier,
        LastModifiedServerTime = DateTime.UnixEpoch.AddSeconds(item.modified_unixtime),
        CreatedDevice = CVCApp.DeviceUniqueIdentifier,
        CreatedTime = DateTime.UnixEpoch.AddSeconds(item.created_unixtime),
    };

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
