namespace Corvane.LogBook.Accounts;

/// <summary>The sync of an account's dives, as accounts need it.</summary>
internal interface IAccountSync
{
    /// <summary>Starts a sync, which is work of the session. False when one of this account runs already.</summary>
    /// <param name="logBookIsReady">Ends when the log book's dives are loaded and its file has been looked after. The sync waits for that.</param>
    bool Start(AccountSession session, Task logBookIsReady);

    /// <summary>Syncs because the diver says so, or waits for the sync that runs.</summary>
    /// <returns>Whether it has succeeded. If not, the diver is told why.</returns>
    Task<bool> SyncNow(AccountSession session, Task logBookIsReady);

    bool IsSyncing(UserAccount account);
}
