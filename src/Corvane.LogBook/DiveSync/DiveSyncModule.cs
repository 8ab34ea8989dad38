using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveSync;

/// <summary>Syncs the open account when that is asked for, and by itself once it is told to begin with that.</summary>
internal sealed class DiveSyncModule : IDisposable
{
    private readonly ProfileController _profileController;
    private readonly ILocalCache _localCache;
    private AutoSyncWatchDog? _watchDog;
    private AccountNames? _names;
    private SyncStatus? _status;

    public DiveSyncModule(ProfileController profileController, ILocalCache localCache, DataService dives, SelectionState selection, ISyncCloud cloud)
    {
        (_profileController, _localCache) = (profileController, localCache);
        Flow = new(selection);
        profileController.Sync = Controller = new(Flow, localCache, dives, cloud);
    }

    /// <summary>Tells how the syncs go.</summary>
    public SyncThreadController Flow { get; }

    public SyncController Controller { get; }

    /// <summary>Looks from now on for changes that are to be synced. Answers how the sync stands, which others may follow.</summary>
    public SyncStatus Begin(IStatusCloud cloud, Action<ResponseDto<UserStatusModel>> onUserStatus)
    {
        var records = new AppSyncServiceSync(new AppSyncService(cloud));
        records.onUserStatusUpdate += onUserStatus;
        _watchDog = new(_profileController, Controller, Flow, _localCache, cloud, records);
        _names = new(_profileController, records);
        _status = new(Flow, _watchDog.Subscriber, records, _profileController);
        _ = new ToastStatusController(_status);
        return _status;
    }

    public void Dispose()
    {
        _status?.Dispose();
        _names?.Dispose();
        _watchDog?.Dispose();
    }
}
