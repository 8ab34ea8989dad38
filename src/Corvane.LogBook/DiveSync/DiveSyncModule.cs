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
        var records = new AppSyncServiceSync(new AppSyncService(cloud));
        _watchDog = new(profileController, syncController, flow, localCache, cloud, records);
        _names = new(profileController, records);
        Status = new(flow, _watchDog.Subscriber, records, profileController);
        _ = new ToastStatusController(Status);
    }

    public SyncStatus Status { get; }

    public void Dispose()
    {
        Status.Dispose();
        _names.Dispose();
        _watchDog.Dispose();
    }
}
