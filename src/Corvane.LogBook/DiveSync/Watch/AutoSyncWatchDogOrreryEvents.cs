/*
 * Queues a reaction to each syncable commit of the dive site store, which raises the open cloud
 * account's change count and then calls the sync trigger.
 */
using Corvane.LogBook.Accounts;
using Corvane.LogBook.DiveSites;
using Corvane.SyncFramework;

namespace Corvane.LogBook.DiveSync;

/// <summary>Changes of dive sites count as changes of the log book.</summary>
internal sealed class AutoSyncWatchDogOrreryEvents : IDisposable
{
    private readonly Func<UserAccount?> _getAccount;
    private readonly Action _triggerSyncTimer;

    public AutoSyncWatchDogOrreryEvents(Func<UserAccount?> getAccount, Action triggerSyncTimer)
    {
        (_getAccount, _triggerSyncTimer) = (getAccount, triggerSyncTimer);
        OrreryDiveSiteStoreInterface.OnSyncableCommit += OrrerySyncableEvent;
    }

    public void Dispose() => OrreryDiveSiteStoreInterface.OnSyncableCommit -= OrrerySyncableEvent;

    private void OrrerySyncableEvent(StoreResult result) => EventProcessor.instance.QueueEvent(() =>
    {
        // The account is the one open when the queued action runs, not at the commit.
        if (_getAccount() is not { IsCloudAccount: true } account) return;
        // Counts even while automatic sync is off and the trigger starts nothing, so a later check
        // finds a sync owed.
        UserSyncPersistentState.IncrementSyncChangeCount(account);
        _triggerSyncTimer();
    });
}
