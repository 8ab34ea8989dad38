using Corvane.LogBook.Store;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Accounts;

/// <summary>
/// Tells when a log book that another program puts there has come whole. It may come slowly, and until then it seems damaged.
/// </summary>
internal sealed class ArrivingLogBook
{
    /// <summary>A pause in the copying is shorter.</summary>
    private static readonly TimeSpan PauseOfCopy = TimeSpan.FromSeconds(30);

    /// <summary>Some programs give the file its full size first.</summary>
    private static readonly TimeSpan PauseOfFilling = TimeSpan.FromSeconds(5);

    private (string Path, long Length, DateTime Written) _seen;
    private DateTimeOffset _since;
    private TimeSpan _pause;

    /// <summary>To be called from time to time, as long as the answer is no. Not for the main thread.</summary>
    public bool IsThere(string path)
    {
        var file = FileUtil.Find(path);
        if (!file.Exists) return false;
        var now = MachinePorts.Clock.GetUtcNow();
        if (_seen != (path, file.Length, file.LastWriteTimeUtc)) (_seen, _since, _pause) = ((path, file.Length, file.LastWriteTimeUtc), now, FindPause(path));
        return now - _since >= _pause;
    }

    /// <summary>How long the file must have stayed as it is. None for a sound one.</summary>
    private static TimeSpan FindPause(string path)
    {
        try
        {
            using var file = new DatabaseConnection(path, SqliteOpenMode.ReadOnly);
            // SQLite reads none that is shorter than its beginning says.
            return !DatabaseBackupUtil.HasDiveTables(file) ? PauseOfCopy : file.IntegrityCheck().Info == SQLLiteUtil.Sound ? TimeSpan.Zero : PauseOfFilling;
        }
        catch (SqliteException)
        {
            return PauseOfCopy;
        }
    }
}
