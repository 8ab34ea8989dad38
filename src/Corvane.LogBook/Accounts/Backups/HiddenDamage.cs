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

    /// <summary>Looks at the whole log book, on all cores. Answers what is damaged, or nothing.</summary>
    public string? Find()
    {
        var ids = new LogDataTablePersistence(logBook).GetAllLogIds();
        return FindAmong(FindBrokenLogs(logBook, ids, _ => { }, cancellation))
            ?? Describe<dive_details>("The notes", Find<dive_details>(logBook, ids, LogBookSalvage.IsGarbled, row => row.DiveId, _ => { }, cancellation), row => !LogBookSalvage.IsGarbled(row));
    }

    /// <summary>Does the same with logs that are known not to decode.</summary>
    public string? FindAmong(IReadOnlyCollection<string> brokenLogs) => Describe<log_data>("The log", brokenLogs, Decodes);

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

    private string? Describe<T>(string what, IReadOnlyCollection<string> brokenIds, Func<T, bool> isWhole) where T : class
    {
        foreach (var backup in brokenIds.Count == 0 ? [] : backups)
        {
            using var copy = new DatabaseConnection(backup, SqliteOpenMode.ReadOnly);
            if (brokenIds.FirstOrDefault(id => Read(copy, id) is { } row && isWhole(row)) is { } found) return $"{what} of the dive {found} is damaged, and whole in {Path.GetFileName(backup)}.";
        }

        return null;

        T? Read(DatabaseConnection copy, string id)
        {
            cancellation.ThrowIfCancellationRequested();
            try
            {
                return copy.Find<T>(id);
            }
            catch (SqliteException ex) when (DataServicePatcher.IsFaultOfFile(ex))
            {
                // The backup is damaged here, too, or of a version that had no logs.
                return null;
            }
        }
    }
}
