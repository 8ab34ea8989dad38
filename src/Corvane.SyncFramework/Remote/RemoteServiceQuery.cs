namespace Corvane.SyncFramework;

/// <summary>Reads the tables in the cloud.</summary>
public static class RemoteServiceQuery
{
    private const int NoPage = -1;

    /// <summary>All rows that fulfil the conditions, or those up to the page with the error that is answered.</summary>
    /// <param name="ids">None stands for all.</param>
    /// <param name="selectFields">None stands for all.</param>
    /// <param name="conditions">Become JSON.</param>
    public static async Task<QueryResponse<T>> QueryTableDataAsyncTask<T>(
        AccessCredentials credentials, TableMapInfo table, IReadOnlyList<string>? ids, IReadOnlyList<string>? selectFields, object conditions)
    {
        var rows = new List<T>();
        var nextToken = "";
        while (true)
        {
            var answer = await RemoteServiceOp.Invoke(
                SyncConfig.SYNC_QUERY_TABLE_ID,
                credentials,
                new { tableName = table.TableName, primeKeyName = table.PrimaryKey, keyName = table.SortKey, ids, selectFields, conditions, nextToken });
            var page = ReadPage<T>(answer);
            rows.AddRange(page.Items ?? []);
            if (page.ErrorCode != 0 || string.IsNullOrEmpty(page.NextToken)) return page with { Items = rows };
            nextToken = page.NextToken;
        }
    }

    /// <summary>A failed call is an error, and so is an answer without rows: nothing says that there are none.</summary>
    private static QueryResponse<T> ReadPage<T>(InvokeResponse answer)
    {
        var (page, failure) = RemoteServiceOp.Read<QueryResponse<T>>(answer.JsonPayload);
        if (page is { ErrorCode: not 0 } || (page is { Items: not null } && answer.Code == 0)) return page;
        return new(answer.Code == 0 ? NoPage : answer.Code, answer.Code == 0 ? $"This is no page of a table. {failure}" : answer.Message, 0, page?.Items, null, null);
    }
}
