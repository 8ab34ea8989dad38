using Corvane.LogBook.Accounts;

namespace Corvane.LogBook.DiveSync;

// Quitting while changes wait. Nothing asks this yet: they are kept, and synced after the next start.
internal sealed partial class AutoSyncWatchDog
{
    private bool _isAskingToQuit;

    /// <summary>Whether the application may end. The diver may have the changes synced first, and then it may once they are.</summary>
    public async Task<bool> ApplicationOnWantsToQuit()
    {
        if (_profileController.Session is not { Account: { IsCloudAccount: true, Config.SyncChangeCount: > 0 } } session) return true;
        if (_isAskingToQuit) return false;
        _isAskingToQuit = true;
        try
        {
            return await ProfileDialogues.ShowPendingSyncChanges("common/exit") switch
            {
                true => await Sync(session),
                false => true,
                null => false,
            };
        }
        finally
        {
            _isAskingToQuit = false;
        }
    }

    /// <summary>Whether the account's changes are in the cloud now.</summary>
    private async Task<bool> Sync(AccountSession session)
    {
        var end = new TaskCompletionSource<bool>();
        _syncThreadController.OnSyncFlowSuccess += Succeed;
        _syncThreadController.OnSyncFlowError += Fail;
        try
        {
            return (_profileController.PerformSync(session.Account) || _syncController.IsSyncing(session.Account)) && await end.Task;
        }
        finally
        {
            _syncThreadController.OnSyncFlowSuccess -= Succeed;
            _syncThreadController.OnSyncFlowError -= Fail;
        }

        void Succeed(SyncProcessContext context) => End(context, isSuccess: true);
        void Fail(SyncProcessContext context) => End(context, isSuccess: false);
        void End(SyncProcessContext context, bool isSuccess)
        {
            if (context.Session == session) end.TrySetResult(isSuccess);
        }
    }
}
