using Corvane.Dives;

namespace Corvane.LogBook.Store;

// Dives that came as copies at first, through a UDDF file that another log book has exported, and then from their own logs.
public sealed partial class DataService
{
    /// <summary>The copies of these dives, each with its original. A copy that has more of the dive is none.</summary>
    internal Task<List<(string Copy, string Original)>> FindCopiesAsync(IReadOnlyCollection<string> diveIds) => Read(connection =>
        diveIds.SelectMany(id => StoredUddfKey.FindCopies(connection, id).Where(copy => IsAsGood(connection, id, copy)).Select(copy => (copy, id))).ToList());

    /// <summary>Gives the originals what was written about their copies. The copies go last: a fault in between loses nothing.</summary>
    internal async Task ReplaceCopiesAsync(IReadOnlyCollection<(string Copy, string Original)> copies)
    {
        var connection = Connection;
        var import = await UpsertLogDataAsync(copies, pair =>
        {
            var row = connection.Find<log_data>(pair.Original)!;
            return [new CopiedLog(row, LogDataDiveLogRetrieval.TryGetDiveLog(row)!, StoredDetails.Read(connection, [pair.Copy])[0].ToDiveLogDetails())];
        });
        import.ThrowFirstError();
        await RemoveDiveLogsByIdsAsync([.. copies.Select(pair => pair.Copy)]);
    }

    private static bool IsAsGood(DatabaseConnection connection, string original, string copy)
    {
        return WorthOf(original) is { } worth && WorthOf(copy)?.Replaces(worth) != true;

        LogWorth? WorthOf(string id) => connection.Find<log_data>(id) is { } row && LogDataDiveLogRetrieval.TryGetDiveLog(row) is { } dive ? LogWorth.Of(row, dive) : null;
    }
}
