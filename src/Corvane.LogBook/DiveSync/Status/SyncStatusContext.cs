namespace Corvane.LogBook.DiveSync;

public enum SyncStatusState
{
    None,
    Error,
    Syncing,
    LocalPendingChanges,
    RemotePendingChanges,
}

public enum SyncOnlineStatus
{
    None,
    OfflineAccount,
    LoggedInOffline,
    LoggedInOnline,
}

/// <summary>How the open account stands to the cloud.</summary>
/// <param name="StatusState">Only an account that is online has changes to wait for.</param>
/// <param name="InErrorState">The last sync failed, or the cloud can't be heard. It stays so until one succeeds, whatever else happens.</param>
public sealed record SyncStatusContext(SyncOnlineStatus SyncOnlineStatus, SyncStatusState StatusState, bool InErrorState)
{
    /// <summary>Key of the status's text in the catalogue.</summary>
    public string Label => (SyncOnlineStatus, StatusState) switch
    {
        (SyncOnlineStatus.OfflineAccount, _) => "sync/status_guest",
        (SyncOnlineStatus.LoggedInOffline, _) => "sync/status_offline",
        (_, SyncStatusState.Syncing) => "sync/syncing_in_progress_text",
        _ when InErrorState => "sync/could_not_sync",
        (_, SyncStatusState.LocalPendingChanges) => "sync/status_local_pending",
        (_, SyncStatusState.RemotePendingChanges) => "sync/status_remote_pending",
        _ => "sync/status_update_to_date",
    };
}
