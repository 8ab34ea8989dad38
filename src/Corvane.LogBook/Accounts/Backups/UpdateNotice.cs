namespace Corvane.LogBook.Accounts;

/// <summary>
/// Tells the diver that a log book is being updated, for as long as that takes. The start updates before there is a window,
/// so the notice waits until it may be shown. For all threads.
/// </summary>
internal sealed class UpdateNotice
{
    private readonly Lock _lock = new();
    private bool _mayShow;
    private bool _isUpdating;
    private IProgressDialog? _dialog;

    public void Show()
    {
        lock (_lock)
        {
            _mayShow = true;
            ShowIfUpdating();
        }
    }

    /// <summary>The notice goes when the answer is disposed of.</summary>
    public IDisposable Begin()
    {
        lock (_lock)
        {
            _isUpdating = true;
            ShowIfUpdating();
        }

        return new Update(this);
    }

    public void Report(int done, int total)
    {
        lock (_lock) _dialog?.Report(LocalizeHelper.Format("common/f_progress_1_2", done, total), total == 0 ? null : (double)done / total);
    }

    private void ShowIfUpdating()
    {
        if (_mayShow && _isUpdating) _dialog ??= MachinePorts.Dialogs.ShowProgress("updates/update_process_generic", "common/please_wait", canCancel: false);
    }

    private void End()
    {
        lock (_lock)
        {
            _isUpdating = false;
            _dialog?.Dispose();
            _dialog = null;
        }
    }

    private sealed class Update(UpdateNotice notice) : IDisposable
    {
        public void Dispose() => notice.End();
    }
}
