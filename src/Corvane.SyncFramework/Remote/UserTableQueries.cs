namespace Corvane.SyncFramework;

/// <summary>Asks which records have changed in the cloud. Of each only the id comes.</summary>
public static class UserTableQueries
{
    /// <summary>Finds records that have changed, but are not deleted.</summary>
    /// <param name="localChangedIds">Are left out.</param>
    /// <param name="sinceTimeStamp">Unix seconds.</param>
    public static Task<QueryResponse<DeltaDTO>> QueryRemoteTableChangesSince(
        AccessCredentials credentials, IReadOnlyList<string> localChangedIds, long sinceTimeStamp, TableMapInfo table)
    {
        List<object> conditions = [Condition("GTE", SyncDTOFields.MODIFIED_AT, sinceTimeStamp), Condition("LT", SyncDTOFields.DELETED_AT, SyncDTOFields.MODIFIED_AT)];
        if (localChangedIds.Count > 0) conditions.Add(Condition("NIN", table.SortKey, localChangedIds));
        return Query(credentials, table, conditions);
    }

    public static Task<QueryResponse<DeltaDTO>> QueryRemoteTableDeletedSince(AccessCredentials credentials, long sinceTimeStamp, TableMapInfo table) => Query(
        credentials,
        table,
        [Condition("GTE", SyncDTOFields.DELETED_AT, SyncDTOFields.MODIFIED_AT), Condition("GTE", SyncDTOFields.MODIFIED_AT, sinceTimeStamp)]);

    private static object Condition(string op, params object[] args) => new { op, args };

    private static async Task<QueryResponse<DeltaDTO>> Query(AccessCredentials credentials, TableMapInfo table, IReadOnlyList<object> conditions)
    {
        var response = await RemoteServiceQuery.QueryTableDataAsyncTask<DeltaDTO>(credentials, table, ids: null, selectFields: [table.SortKey], conditions);
        if (response.ErrorCode != 0) Orrery.OrreryLog.Error("QueryRemoteTableChangesSince: Error: " + response.ErrorMessage);
        return response;
    }
}
