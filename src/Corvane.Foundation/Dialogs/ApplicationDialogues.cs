namespace Corvane.Foundation;

/// <summary>The part of the application where a critical error happened.</summary>
public enum ApplicationSystem
{
    None,
    Startup,
    Database,
    Sync,
    DiveView,
    DiveFeed,
    DiveList,
    Profile,
    Bluetooth,
}

/// <summary>Dialogs that concern the whole application.</summary>
public static class ApplicationDialogues
{
    public static Task ShowRestartDialogue() => MachinePorts.Dialogs.Show(new Alert("common/restart_app", "common/alert"));

    /// <summary>For a failure that ends the start. Stays until the diver prepares the mail to support.</summary>
    public static Task ShowCriticalStartupError(Exception ex, int errorCode, Action? confirmActionOptional = null)
        => ShowCriticalError(ApplicationSystem.Startup, ex, errorCode, confirmActionOptional);

    public static async Task ShowCriticalError(ApplicationSystem system, Exception ex, int errorCode, Action? confirmActionOptional = null)
    {
        LogManager.Trace($"Critical Error at system {system} [{errorCode}]\n{ex}", LogManager.LOGLEVEL.ERROR);
        var alert = new Alert("support/critical_startup_alert_body", "common/error", AlertIcon.Error, "common/email") { Modal = true };
        if (await MachinePorts.Dialogs.Show(alert.WithDetails(ex.Message)) != AlertAnswer.Affirmed) return;
        await EmailUtil.SendExceptionEmail(ex, errorCode, "");
        confirmActionOptional?.Invoke();
    }

    public static Task ShowErrorException(Exception ex)
    {
        LogManager.Trace(ex.ToString(), LogManager.LOGLEVEL.ERROR);
        var details = CommonFileDialogues.InnerMessage(ex);
        return CommonFileDialogues.ShowFailedAlert(LockFile.IsLocked(ex) ? ex.Message : "There was an error.", "common/error", $"{ex.Message}\n\n{details}\n", details);
    }

    /// <summary>Opens a page in the browser, or tells the diver that there is no browser. Answers whether it was opened.</summary>
    public static async Task<bool> OpenPage(string address)
    {
        if (await MachinePorts.AddressOpener.Open(address)) return true;
        await MachinePorts.Dialogs.Show(new Alert("common/no_browser", "common/error", AlertIcon.Error));
        return false;
    }

    /// <summary>Runs work that a click has started. No caller awaits it, so a failure is shown here.</summary>
    public static async Task Guard(Func<Task> work)
    {
        try
        {
            await work();
        }
        catch (OperationCanceledException)
        {
            // The log book was closed, or the diver has cancelled the work.
        }
        catch (Exception ex)
        {
            await ShowErrorException(ex);
        }
    }

    /// <summary>Repeats the work while it fails and the diver wants to try again. Answers whether it was done.</summary>
    /// <param name="unanswered">Cancelled when nobody can answer any more. The work is then tried one last time.</param>
    public static async Task<bool> TryUntilDone(Func<Task> work, Func<Exception, Alert> ask, CancellationToken unanswered = default)
    {
        while (true)
        {
            var isLastChance = unanswered.IsCancellationRequested;
            try
            {
                await work();
                return true;
            }
            catch (Exception ex)
            {
                LogManager.Trace(ex.ToString(), LogManager.LOGLEVEL.ERROR);
                if (isLastChance) return false;
                var answer = await MachinePorts.Dialogs.Show(ask(ex), unanswered);
                if (answer != AlertAnswer.Affirmed && !unanswered.IsCancellationRequested) return false;
            }
        }
    }

    /// <summary>The question whether to try again, for <see cref="TryUntilDone"/>.</summary>
    public static Alert FailureAlert(string text, string giveUp)
        => new(DisplayText.Escape(text), "common/error", AlertIcon.Error, "common/try_again", giveUp) { Modal = true, EnterAffirms = true };

    public static async Task ShowClearAppSettings(Action confirmAction)
    {
        var answer = await MachinePorts.Dialogs.Show(new Alert(
            "support/clear_app_settings_desc", "common/confirm", AlertIcon.Info, "support/clear_app_settings", "common/cancel"));
        if (answer == AlertAnswer.Affirmed) confirmAction();
    }
}
