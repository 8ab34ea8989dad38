using Corvane.LogBook.Store;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Accounts;

/// <summary>
/// Damage in a log book that SQLite takes for sound: logs that no longer decode, and garbled notes. Only what a backup still has
/// whole counts, for nothing else can be repaired.
/// </summary>
/// <param name="backups">Those that a repair would use.</param>
internal sealed class HiddenDamage(DatabaseConnection logBook, IReadOnlyList<string> backups, CancellationToken cancellation)
{
    private const int DivesAtOnce = 50;

    /// <summary>Decodes every sample, which alone shows that a log is whole. Answers the logs that are not.</summary>
    public static IReadOnlyCollection<string> FindBrokenLogs(DatabaseConnection logBook, IReadOnlyCollection<string> diveIds, Action<int> progress, CancellationToken cancellation)
        => Find<log_data>(logBook, diveIds, row => !Decodes(row), row => row.log_id, progress, cancellation);

    public static bool Decodes(log_data row)
    {
        try
        {
            return LogDataDiveLogRetrieval.GetDiveLog(row) is { } dive && dive.DiveLogSamples.Count >= 0;
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The log {row.log_id} is damaged: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            return false;
        }
    }

    /// <summary>Which of these logs a backup still has whole. They are known not to decode.</summary>
    public IReadOnlyList<string> FindWhole(IReadOnlyCollection<string> brokenLogs) => FindWhole<log_data>(brokenLogs, Decodes);

    /// <summary>Looks at the whole log book, on all cores.</summary>
    public (IReadOnlyList<string> Logs, IReadOnlyList<string> Notes) Find()
    {
        var ids = new LogDataTablePersistence(logBook).GetAllLogIds();
        return (
            FindWhole(FindBrokenLogs(logBook, ids, _ => { }, cancellation)),
            FindWhole<dive_details>(Find<dive_details>(logBook, ids, LogBookSalvage.IsGarbled, row => row.DiveId, _ => { }, cancellation), row => !LogBookSalvage.IsGarbled(row)));
    }

    private static List<string> Find<T>(
        DatabaseConnection logBook, IReadOnlyCollection<string> diveIds, Func<T, bool> isBroken, Func<T, string> keyOf, Action<int> progress, CancellationToken cancellation)
        where T : class
    {
        var (found, done) = (new List<string>(), 0);
        Parallel.ForEach(diveIds.Chunk(DivesAtOnce), new ParallelOptions { CancellationToken = cancellation }, some =>
        {
            string[] broken = [.. logBook.FindAll<T>(some).Where(isBroken).Select(keyOf)];
            lock (found)
            {
                found.AddRange(broken);
                progress(done += some.Length);
            }
        });
        return found;
    }

    private List<string> FindWhole<T>(IReadOnlyCollection<string> diveIds, Func<T, bool> isWhole) where T : class
    {
        var found = new List<string>();
        foreach (var backup in diveIds.Count == 0 ? [] : backups.Where(backup => DatabaseBackupUtil.FindObstacle(backup) is null))
        {
            using var copy = new DatabaseConnection(backup, SqliteOpenMode.ReadOnly);
            found.AddRange(diveIds.Except(found).Where(id => Read(copy, id) is { } row && isWhole(row)).ToList());
        }

        return found;

        T? Read(DatabaseConnection copy, string id)
        {
            cancellation.ThrowIfCancellationRequested();
            try
            {
                return copy.Find<T>(id);
            }
            catch (SqliteException ex) when (!ex.IsInUse())
            {
                // The backup is damaged here, too, or of a version that had no logs.
                return null;
            }
        }
    }
}
