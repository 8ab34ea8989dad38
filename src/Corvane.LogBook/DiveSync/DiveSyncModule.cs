using Corvane.LogBook.Accounts;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveSync;

/// <summary>Syncs the open account by itself, and knows how that stands, for as long as the application runs.</summary>
internal sealed class DiveSyncModule : IDisposable
{
    private readonly AutoSyncWatchDog _watchDog;
    private readonly AccountNames _names;

    public DiveSyncModule(ProfileController profileController, SyncController syncController, SyncThreadController flow, ILocalCache localCache, IStatusCloud cloud)
    {
        Records = new(new AppSyncService(cloud));
        _watchDog = new(profileController, syncController, flow, localCache, cloud, Records);
        _names = new(profileController, Records);
        Status = new(flow, _watchDog.Subscriber, Records, profileController);
        _ = new ToastStatusController(Status);
    }

    public SyncStatus Status { get; }

    public AppSyncServiceSync Records { get; }

    public void Dispose()
    {
        Status.Dispose();
        _names.Dispose();
        _watchDog.Dispose();
    }
}
