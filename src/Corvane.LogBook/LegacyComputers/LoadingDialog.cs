using Corvane.DeviceProtocol;

namespace Corvane.LogBook.LegacyComputers;

/// <summary>Lies over the window while an older dive computer is busy, and says how far it is. Whoever cancels it wants to disconnect.</summary>
internal sealed class LoadingDialog(Func<Task<bool>> tryDisconnect)
{
    private IProgressDialog? _dialog;
    private int _currentDownloadingItem;
    private int _totalDownloadingItems;

    private string Text => _totalDownloadingItems == 0
        ? LocalizeHelper.Get("common/loading")
        : LocalizeHelper.Format("common/f_downloading_0_1", Math.Min(_currentDownloadingItem + 1, _totalDownloadingItems), _totalDownloadingItems);

    /// <param name="totalItems">So many files will come; 0 when that isn't known.</param>
    public void Show(int totalItems = 0)
    {
        Hide();
        (_currentDownloadingItem, _totalDownloadingItems) = (0, totalItems);
        Open();
    }

    /// <summary>Counts one more file that has arrived.</summary>
    public void CountItem()
    {
        _currentDownloadingItem++;
        _dialog?.Report(Text, _totalDownloadingItems == 0 ? null : 0);
    }

    public void ShowProgress(LegacyTransferProgress progress)
        => _dialog?.Report(Text, progress is { Complete: > 0, Total: > 0 } ? (double)progress.Complete / progress.Total : 0);

    public void Hide()
    {
        _dialog?.Dispose();
        _dialog = null;
    }

    private void Open()
    {
        var dialog = _dialog = MachinePorts.Dialogs.ShowProgress("common/transfer_in_progress_string", Text, canCancel: true);
        dialog.Cancelled.Register(() => EventProcessor.instance.QueueEvent(() => _ = Cancel(dialog)));
    }

    private async Task Cancel(IProgressDialog dialog)
    {
        if (_dialog != dialog || await tryDisconnect() || _dialog != dialog) return;
        // Its button can be pressed only once.
        Hide();
        Open();
    }
}
