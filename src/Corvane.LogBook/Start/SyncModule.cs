using Corvane.LogBook.Accounts;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.DiveSync;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Start;

/// <summary>All that keeps the log books of an account's installations the same, for as long as the application runs.</summary>
internal sealed class SyncModule : IDisposable
{
    public SyncModule(LambdAuthLogin login, CloudDeployment deployment, ProfileController profileController, ILocalCache localCache, DataService dives)
    {
        profileController.Sync = SyncController = new(SyncThreadController, localCache, dives, new SyncCloud(login));
        if (deployment.GraphQL is null) return;
        var records = new StatusCloud(login, deployment.GraphQL, deployment.Region);
        Status = new(new(records));
        WatchDog = new(profileController, SyncController, SyncThreadController, localCache, records, Status);
    }

    /// <summary>Tells how the syncs go.</summary>
    public SyncThreadController SyncThreadController { get; } = new();

    public SyncController SyncController { get; }

    /// <summary>None where the deployment names no status records. Nothing is synced unasked then.</summary>
    public AutoSyncWatchDog? WatchDog { get; }

    public AppSyncServiceSync? Status { get; }

    public void Dispose() => WatchDog?.Dispose();
}
