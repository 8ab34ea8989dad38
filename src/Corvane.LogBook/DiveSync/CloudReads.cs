namespace Corvane.LogBook.DiveSync;

internal static class CloudReads
{
    private const int MAX_SECOND_PASS_RETRIES = 5;

    /// <summary>Asks again for what the cloud has left out. Answers what it keeps back all the same, and why the asking ended if that failed.</summary>
    public static async Task<(List<TRecord> Records, IReadOnlyList<string> Left, SyncFailureReason? Failure)> GetAll<TAnswer, TRecord>(
        IReadOnlyList<string> ids,
        Func<IReadOnlyList<string>, CancellationToken, Task<TAnswer>> get,
        Func<TAnswer, IReadOnlyList<TRecord>> recordsOf,
        CancellationToken cancellation)
        where TAnswer : GetByIdsResult
    {
        var records = new List<TRecord>();
        for (var request = 0; request <= MAX_SECOND_PASS_RETRIES && ids.Count > 0; request++)
        {
            var answer = await get(ids, cancellation);
            if (answer.Failure is { } failure) return (records, ids, failure);
            records.AddRange(recordsOf(answer).Where(record => record is not null));
            ids = answer.UnprocessedIds ?? [];
        }

        return (records, ids, null);
    }
}
