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
    /// <param name="changes">What the dives have come with, if that was from the cloud.</param>
    /// <returns>The copies that are gone, each with its original.</returns>
    internal static IReadOnlyDictionary<string, string> JoinCopies(
        DatabaseConnection connection, KnownDives known, IEnumerable<string> diveIds, CloudChanges? changes = null)
    {
        changes ??= new();
        var joined = new Dictionary<string, string>();
        foreach (var copies in known.FindCopies(diveIds).GroupBy(pair => pair.Original, pair => pair.Copy))
        {
            if (ReadDive(connection, copies.Key) is not var (row, dive) || StoredDetails.Read(connection, [copies.Key]) is not [var stored]) continue;
            var (worth, modified) = (LogWorth.Of(row, dive), row.modified_unixtime);
            var (details, before) = (stored.ToDiveLogDetails(), stored.ToDiveLogDetails());
            foreach (var copy in StoredDetails.Read(connection, copies))
            {
                if (ReadDive(connection, copy.DiveId) is not var (copyRow, copiedDive) || LogWorth.Of(copyRow, copiedDive).Replaces(worth)) continue;
                var (copiedDetails, revival) = (copy.ToDiveLogDetails(), changes.Revivals.GetValueOrDefault(copy.DiveId));
                var isRaised = copyRow.modified_unixtime == revival.RaisedTo;
                // Who has taken in the copy wants to have the dive.
                var wanted = Math.Max(modified, isRaised ? revival.LeastWord : copyRow.modified_unixtime);
                // When they did so, a raised time does not tell. If it was after the dive was deleted, the copy must not go with the dive.
                if (isRaised && changes.IsDeletedAfter(copies.Key, wanted, details, copiedDetails)) continue;
                DetailsMerge.Merge(details, copiedDetails, new(() => RecordedFacts.Of(dive)), new(Staying: details));
                joined[copy.DiveId] = copies.Key;
                modified = wanted;
            }

            if (modified > row.modified_unixtime) connection.Execute("UPDATE log_data SET modified_unixtime=? WHERE log_id=?", modified, row.log_id);
            if (!DetailsMerge.AreSame(before, details)) DetailsChange.Write(connection, new DetailsChange(details, UtcNow));
        }

        if (joined.Count > 0) RemoveDiveLogs(connection, joined.Keys, areJoined: true);
        return joined;
    }

    private static (log_data Row, DiveLog Dive)? ReadDive(DatabaseConnection connection, string id)
        => connection.Find<log_data>(id) is { } row && LogDataDiveLogRetrieval.TryGetDiveLog(row) is { } dive ? (row, dive) : null;
}
