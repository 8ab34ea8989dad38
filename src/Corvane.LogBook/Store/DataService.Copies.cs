using Corvane.Dives;

namespace Corvane.LogBook.Store;

// Dives that came as copies at first, through a UDDF file that another log book has exported, and then from their own logs.
public sealed partial class DataService
{
    /// <summary>
    /// Lets these dives take the place of their copies, with what is stored about them. The copies go last, so that a fault in between
    /// loses nothing: it leaves both. A copy that has more of the dive stays, too.
    /// </summary>
    /// <returns>The copies that are gone, each with its original.</returns>
    internal async Task<IReadOnlyDictionary<string, string>> ReplaceCopiesAsync(IReadOnlyCollection<string> diveIds)
    {
        try
        {
            var connection = Connection;
            var copies = await Read(file => FindCopies(file, diveIds));
            if (copies.Count == 0) return copies;
            var import = await UpsertLogDataAsync(copies, pair => [ReadOriginal(connection, pair.Value, pair.Key)]);
            import.ThrowFirstError();
            await RemoveDiveLogsByIdsAsync([.. copies.Keys]);
            return copies;
        }
        catch (Exception ex) when (ex is not OperationCanceledException)
        {
            LogManager.Trace($"Copies of dives stay beside them: {ex}", LogManager.LOGLEVEL.ERROR);
            return new Dictionary<string, string>();
        }
    }

    /// <summary>What came in, without the copies that are gone. An original is new only if its copy came with it.</summary>
    internal static (IReadOnlyList<string> Ids, IReadOnlyList<string> NewIds) LeaveOut(
        IReadOnlyDictionary<string, string> copies, IReadOnlyList<string> ids, IReadOnlyList<string> newIds)
        => copies.Count == 0 ? (ids, newIds)
            : ([.. ids.Except(copies.Keys)], [.. newIds.Except(copies.Keys).Except(copies.Keys.Except(newIds).Select(copy => copies[copy]))]);

    private static Dictionary<string, string> FindCopies(DatabaseConnection connection, IReadOnlyCollection<string> diveIds)
        => diveIds.Distinct().SelectMany(id => StoredUddfKey.FindCopies(connection, id).Select(copy => (Copy: copy, Original: id))).ToList()
            .AsParallel().Where(pair => IsAsGood(connection, pair.Original, pair.Copy))
            .GroupBy(pair => pair.Copy).ToDictionary(same => same.Key, same => same.First().Original);

    private static bool IsAsGood(DatabaseConnection connection, string original, string copy)
    {
        return WorthOf(original) is { } worth && WorthOf(copy)?.Replaces(worth) != true;

        LogWorth? WorthOf(string id) => connection.Find<log_data>(id) is { } row && LogDataDiveLogRetrieval.TryGetDiveLog(row) is { } dive ? LogWorth.Of(row, dive) : null;
    }

    private static CopiedLog ReadOriginal(DatabaseConnection connection, string original, string copy)
    {
        var row = connection.Find<log_data>(original)!;
        return new(row, LogDataDiveLogRetrieval.TryGetDiveLog(row)!, StoredDetails.Read(connection, [copy])[0].ToDiveLogDetails());
    }
}
