namespace Corvane.LogBook.DiveSync;

/// <summary>A dialog that moves with every frame: when it stands still, something holds the main thread.</summary>
internal static class SyncViewDialogs
{
    public static IProgressDialog HitchProgressMonitor()
    {
        var dialog = MachinePorts.Dialogs.ShowProgress("Thread Hitch Dialog", "", canCancel: true);
        dialog.Report("", 0);
        return dialog;
    }

    /// <summary>Goes round once a second until the dialog is cancelled.</summary>
    public static async Task SpinnerRoutine(IProgressDialog dialog)
    {
        var begun = MachinePorts.Clock.GetTimestamp();
        while (!dialog.Cancelled.IsCancellationRequested)
        {
            await MachinePorts.MainLoop.NextFrame();
            dialog.Report("", MachinePorts.Clock.GetElapsedTime(begun).TotalSeconds % 1);
        }
    }
}
