using Corvane.LogBook.Accounts;

namespace Corvane.LogBook.DiveSync;

// Quitting while changes wait. Nothing asks this yet: they are kept, and synced after the next start.
internal sealed partial class AutoSyncWatchDog
{
    private bool _isAskingToQuit;

    /// <summary>Whether the application may end. The diver may have the changes synced first, and then it may once they are.</summary>
    public async Task<bool> ApplicationOnWantsToQuit()
    {
        if (_profileController.Session is not { Account: { IsCloudAccount: true, Config.SyncChangeCount: > 0 } }) return true;
        if (_isAskingToQuit) return false;
        _isAskingToQuit = true;
        try
        {
            return await ProfileDialogues.ShowPendingSyncChanges("common/exit") switch
            {
                true => await _profileController.SyncNow(),
                false => true,
                null => false,
            };
        }
        finally
        {
            _isAskingToQuit = false;
        }
    }
}
