namespace Corvane.LogBook.DiveSync;

/// <summary>
/// Has a short notice shown when the open account begins to sync, or the cloud has something new. Of the diver's own edits the
/// account's icon tells, and while syncs fail, banner and icon do: notices would come with each note and each new try. The diver may
/// switch them off.
/// </summary>
internal sealed class ToastStatusController
{
    private SyncStatusState _last;

    public ToastStatusController(SyncStatus status) => status.OnSyncStatus += Tell;

    private void Tell(SyncStatusContext status)
    {
        var (state, last) = (status.StatusState, _last);
        _last = state;
        if (state == last || status.InErrorState || Settings.ToastEnabledState < 1) return;
        var icon = state switch
        {
            SyncStatusState.Syncing when last != SyncStatusState.LocalPendingChanges => "hourglass",
            SyncStatusState.RemotePendingChanges => "cloud_downloaded",
            _ => null,
        };
        if (icon is not null) MachinePorts.Toasts.Show(LocalizeHelper.Get(status.Label), icon: icon);
    }
}
