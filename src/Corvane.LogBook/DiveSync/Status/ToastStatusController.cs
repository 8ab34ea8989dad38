namespace Corvane.LogBook.DiveSync;

/// <summary>Has a short notice shown when the open account begins to sync, or has something to sync. The diver may switch that off.</summary>
internal sealed class ToastStatusController
{
    private SyncStatusState _last;

    public ToastStatusController(SyncStatus status) => status.OnSyncStatus += Tell;

    private void Tell(SyncStatusContext status)
    {
        var (state, last) = (status.StatusState, _last);
        _last = state;
        if (state == last || Settings.ToastEnabledState < 1) return;
        var icon = state switch
        {
            SyncStatusState.Syncing => "hourglass",
            SyncStatusState.LocalPendingChanges => "cloud_upload",
            SyncStatusState.RemotePendingChanges => "cloud_downloaded",
            _ => null,
        };
        if (icon is not null) MachinePorts.Toasts.Show(LocalizeHelper.Get(status.Label), icon: icon);
    }
}
