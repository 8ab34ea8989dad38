using Corvane.SyncFramework;

namespace Corvane.LogBook.DiveSites;

/// <summary>Connects the stored dive sites with their sync.</summary>
internal static class OrreryDiveSiteStoreInterface
{
    /// <summary>The diver has saved or deleted dive sites. Comes on any thread.</summary>
    public static event Action<StoreResult>? OnSyncableCommit;

    /// <summary>A sync has changed the sites with these ids. Comes on the main thread.</summary>
    public static event Action<IReadOnlyList<string>>? OnSyncItemUpdatedEvent;

    public static SyncableDiveSiteStore CreateDiveSiteStore(string path)
    {
        var store = new SyncableDiveSiteStore(path);
        store.OnSyncableCommitEvent += result => OnSyncableCommit.Raise(result);
        return store;
    }

    /// <summary>The cloud's table of dive sites.</summary>
    public static TableOnlineNameMap CreateTableOnlineNameMap() => new(TableMapInfo.From<dive_site>("user_dive_sites", "user_id"));

    /// <summary>Makes a sync for one open file of dive sites. It goes by the server's time, as the changes do.</summary>
    public static SyncerController<StoreDelta> CreateOneShotServerSync(OrrerySQL store)
        => new(CreateTableOnlineNameMap(), store, () => RemoteDateTime.UtcNow.ToUnixTimeStamp());

    public static void SyncComplete(IReadOnlyList<string> changedIds) => EventProcessor.instance.QueueEvent(() => OnSyncItemUpdatedEvent.Raise(changedIds));
}
