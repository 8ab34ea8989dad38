namespace Corvane.LogBook.DiveSync;

/// <summary>What the diver is told about syncs.</summary>
internal static class SyncDialogues
{
    /// <summary>The first run of a new installation ends with this code, and nothing is wrong then.</summary>
    private const int Welcome = 6003;

    public static Task ShowSyncError(SyncFailure failure)
    {
        LogManager.Trace("Error Occurred that requires fixing\n" + failure.Details, LogManager.LOGLEVEL.ERROR);
        if (failure.Code == Welcome) return Task.CompletedTask;
        var text = DisplayText.Escape(LocalizeHelper.Format("common/f_error_code_0_1", failure.Code, LocalizeHelper.Get(failure.Text)));
        return MachinePorts.Dialogs.Show((new Alert(text, "common/error", AlertIcon.Error) { Modal = true }).WithDetails(failure.Details));
    }
}
