using Corvane.Dives;

namespace Corvane.LogBook.Store;

// Dives that are stored twice, as one comes from its own log and the other from a UDDF file, or both from the same file.
public sealed partial class DataService
{
    /// <summary>
    /// Lets the dives take the place of their copies, with what is stored about these, within the caller's transaction. A copy that has
    /// more of the dive stays beside it.
    /// </summary>
    /// <param name="diveIds">Originals or copies.</param>
    /// <returns>The copies that are gone, each with its original.</returns>
    internal static IReadOnlyDictionary<string, string> JoinCopies(DatabaseConnection connection, KnownDives known, IEnumerable<string> diveIds)
    {
        var joined = new Dictionary<string, string>();
        foreach (var copies in known.FindCopies(diveIds).GroupBy(pair => pair.Original, pair => pair.Copy))
        {
            if (ReadDive(connection, copies.Key) is not var (row, dive) || StoredDetails.Read(connection, [copies.Key]) is not [var stored]) continue;
            var (worth, details, before) = (LogWorth.Of(row, dive), stored.ToDiveLogDetails(), stored.ToDiveLogDetails());
            foreach (var copy in StoredDetails.Read(connection, copies))
            {
                if (ReadDive(connection, copy.DiveId) is not var (copyRow, copiedDive) || LogWorth.Of(copyRow, copiedDive).Replaces(worth)) continue;
                DetailsMerge.Merge(details, copy.ToDiveLogDetails(), new(() => RecordedFacts.Of(dive)), new(Staying: details));
                joined[copy.DiveId] = copies.Key;
            }

            if (!DetailsMerge.AreSame(before, details)) DetailsChange.Write(connection, new DetailsChange(details, UtcNow));
        }

        if (joined.Count > 0) RemoveDiveLogs(connection, joined.Keys);
        return joined;
    }

    private static (log_data Row, DiveLog Dive)? ReadDive(DatabaseConnection connection, string id)
        => connection.Find<log_data>(id) is { } row && LogDataDiveLogRetrieval.TryGetDiveLog(row) is { } dive ? (row, dive) : null;
}
