using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Corvane.TestKit;

/// <summary>Counts what this process commits to any database, and ends it before a chosen commit.</summary>
internal static class CommitCounter
{
    private static readonly Committing WhenCommitting = _ =>
    {
        if (Interlocked.Decrement(ref _left) == 0) Process.GetCurrentProcess().Kill();
        return 0;
    };

    private static readonly Opened WhenOpened = (connection, _, _) =>
    {
        SetCommitHook(connection, WhenCommitting, 0);
        return 0;
    };

    private static int _left;

    private delegate int Opened(nint connection, nint error, nint functions);

    private delegate int Committing(nint argument);

    /// <summary>To be called before the first database is opened.</summary>
    public static void Install() => WhenEachOpens(WhenOpened);

    /// <param name="commit">From 1; 0 for none.</param>
    public static void KillBefore(int commit) => Volatile.Write(ref _left, commit);

    [DllImport("e_sqlite3", EntryPoint = "sqlite3_auto_extension")]
    private static extern int WhenEachOpens(Opened opened);

    [DllImport("e_sqlite3", EntryPoint = "sqlite3_commit_hook")]
    private static extern nint SetCommitHook(nint connection, Committing hook, nint argument);
}
