using Corvane.SyncFramework;

namespace Corvane.LogBook.DiveSites;

/// <summary>
/// The record store of the active account's file. What goes through <see cref="Storetable"/> is stamped, leaves deltas for a sync and
/// stays in memory.
/// </summary>
internal sealed class CVCOSQL
{
    public CVCOSQL(SQLiteConnectionReference reference)
    {
        OSQL = new(reference);
        Storetable = new(new(
            new CacheFetchBehaviour(OrreryCache),
            new OrreryObjectTimeUpdateBehaviour(Now),
            new SyncDeltaCommitBehaviour<StoreDelta>(OSQL, Now),
            new OrreryStoreBehavior(OSQL),
            new CacheUpdaterBehaviour(OrreryCache)));
    }

    public OrrerySQL OSQL { get; }

    public OrreryCache OrreryCache { get; } = new();

    public OrreryStorePipeline Storetable { get; }

    public static void EnsureTables(DatabaseConnection connection) => OrrerySQL.EnsureTables(connection, typeof(StoreDelta));

    private static long Now() => RemoteDateTime.UtcNow.ToUnixTimeStamp();
}
