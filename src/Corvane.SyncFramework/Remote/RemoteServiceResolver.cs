using Newtonsoft.Json;

namespace Corvane.SyncFramework;

/// <summary>Has the cloud merge deltas with what it keeps.</summary>
public static class RemoteServiceResolver
{
    private const int UnreadableRows = 790531;

    /// <summary>A failed call, and an answer that cannot be read, are messages of the response.</summary>
    /// <param name="syncTimeNowUnix">Unix seconds of the sync.</param>
    public static async Task<TableResolverResponse<T>> SendToResolveTable<T>(
        AccessCredentials credentials, TableMapInfo table, long syncTimeNowUnix, IReadOnlyList<DeltaDTO> deltas)
    {
        var answer = await RemoteServiceOp.Invoke(
            SyncConfig.SYNC_TABLE_RESOLVER_ID,
            credentials,
            new { syncedAt = syncTimeNowUnix, tableName = table.TableName, userKeyName = table.PrimaryKey, keyName = table.SortKey, deltas },
            Formatting.Indented);
        if (answer.Code != 0) return new() { Code = answer.Code, Messages = [InvokeError(answer)] };
        var (response, failure) = RemoteServiceOp.Read<TableResolverResponse<T>>(answer.JsonPayload);
        return response ?? new() { Messages = ["JSON Parse Error: " + failure] };
    }

    /// <summary>The rows with these ids. What went wrong is in the response.</summary>
    public static async Task<TableDataResponse<T>> GetTableDataAsyncTask<T>(AccessCredentials credentials, IReadOnlyList<string> itemIds, params IReadOnlyList<string> selectFields)
    {
        if (itemIds.Count == 0) return new([], 0, null);
        var answer = await RemoteServiceOp.Invoke(SyncConfig.SYNC_TABLE_RESOLVER_ID, credentials, new { logIds = itemIds, selectFields });
        if (answer.Code != 0) return new(null, answer.Code, InvokeError(answer));
        var (response, failure) = RemoteServiceOp.Read<TableDataResponse<T>>(answer.JsonPayload);
        return response ?? new(null, UnreadableRows, $"GETLOGDATA_PARSE_ERROR[{failure}]");
    }

    private static string InvokeError(InvokeResponse answer) => $"LAMBDA_INVOKE_ERROR({answer.Message})";
}
