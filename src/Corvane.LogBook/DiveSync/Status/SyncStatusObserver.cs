/*
 * Boils each status context down to a single value and passes it on only when that value differs
 * from the last. The constructor subscribes to the source and takes over its present context;
 * after that every report runs through the same method.
 */
namespace Corvane.LogBook.DiveSync;

/// <summary>The open account's sync in one word, for whoever doesn't need all of <see cref="SyncStatusContext"/>.</summary>
internal sealed class SyncStatusObserver
{
    public SyncStatusObserver(DiveSync.SyncStatus source)
    {
        source.OnSyncStatus += Follow;
        // The source reports only when it calculates anew, so its present state has to be fetched
        // here.
        Follow(source.Context);
    }

    /// <summary>The status has become another one.</summary>
    public event Action<SyncStatus>? syncStatusChange;

    public enum SyncStatus
    {
        None,
        IsOfflineAccount,
        LoggedInOffline,
        LoggedInOnline,
        Syncing,
        LocalPendingChanges,
        RemotePendingChanges,
    }

    public SyncStatus Status { get; private set; }

    private void Follow(SyncStatusContext context)
    {
        // What is going on outranks the connection. A failed sync has no arm of its own: online
        // with an error gives LoggedInOnline.
        var status = context switch
        {
            { StatusState: SyncStatusState.Syncing } => SyncStatus.Syncing,
            { StatusState: SyncStatusState.LocalPendingChanges } => SyncStatus.LocalPendingChanges,
            { StatusState: SyncStatusState.RemotePendingChanges } => SyncStatus.RemotePendingChanges,
            { SyncOnlineStatus: SyncOnlineStatus.LoggedInOnline } => SyncStatus.LoggedInOnline,
            { SyncOnlineStatus: SyncOnlineStatus.LoggedInOffline } => SyncStatus.LoggedInOffline,
            { SyncOnlineStatus: SyncOnlineStatus.OfflineAccount } => SyncStatus.IsOfflineAccount,
            _ => SyncStatus.None,
        };
        // The source also reports when nothing has changed.
        if (status == Status) return;
        // Set before the event, so that handlers reading the property find the new value.
        Status = status;
        syncStatusChange.Raise(status);
    }
}
