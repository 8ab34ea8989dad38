namespace Corvane.LogBook.DiveComputers;

/// <content>Whether something can be done with a dive computer now.</content>
public static partial class DiveComputerDialogues
{
    /// <summary>Whether something runs or waits that a disconnection would end. The diver is told then.</summary>
    public static bool IsDiveComputerBusy(DCDeviceAgent agent)
    {
        if (agent.DCCommandQ.TotalCommands() == 0 && !agent.DCCommandQ.IsOngoing()) return false;
        _ = DiveComputerBusy();
        return true;
    }

    public static Task DiveComputerBusy() => Explain("dc_bt/dc_busy", "dc_bt/dc_busy_title");

    /// <summary>The diver is told when it isn't.</summary>
    public static bool IsDiveComputerConnected(DCDeviceAgent agent)
    {
        if (!agent.IsConnected) _ = ShowConnectDiveComputerForFeature();
        return agent.IsConnected;
    }

    public static Task ShowConnectDiveComputerForFeature() => Explain("dc_bt/unavailable_dc_feature", "profile/not_connected");

    public static Task ShowWorkInProgress() => Explain("common/transfer_in_progress_string", "common/transfer_in_progress_string");

    public static Task ShowDisconnectingAlert(string name)
    {
        var text = LocalizeHelper.Format("dc_bt/f_disconnecting_from_0_please_wait_0", DisplayText.EscapeName(name));
        return MachinePorts.Dialogs.Show(new Alert(text, "common/disconnecting") { Modal = true });
    }

    public static Task LockAIAlert() => MachinePorts.Dialogs.Show(new Alert("dc_bt/ai_not_lockable", "dc_bt/ai_not_lockable_title"));

    /// <summary>None when the diver leaves the name as it is.</summary>
    public static Task<string?> ShowNameChange(string currentName) => MachinePorts.Dialogs.AskText(
        "dive_computer/dc_name", "dc_bt/new_name_label", currentName, new(DiveComputerNameTextValidator.MaxLength, DiveComputerNameTextValidator.FindFault));

    /// <summary>Whether the application is to end in the middle of a transfer. When nobody answers any more, it is.</summary>
    public static async Task<bool> ConfirmQuit(CancellationToken unanswered)
    {
        var alert = new Alert("dc_bt/quit_in_transfer", "common/transfer_in_progress_string", AlertIcon.Error, "dc_bt/quit", "common/cancel");
        return await MachinePorts.Dialogs.Show(alert, unanswered) == AlertAnswer.Affirmed || unanswered.IsCancellationRequested;
    }

    /// <summary>The diver's name and settings for it go, too.</summary>
    public static async Task<bool> ConfirmForget(string name)
    {
        var alert = new Alert("dc_bt/status_ui_on_remove_button", DisplayText.EscapeName(name), AlertIcon.Delete, "dc_bt/remove_dc", "common/cancel");
        return await MachinePorts.Dialogs.Show(alert) == AlertAnswer.Affirmed;
    }

    public static Task ShowDiveComputerAddedConfirmation(string name) => MachinePorts.Dialogs.Show(new Alert(
        LocalizeHelper.Format("dc_bt/f_dc_connected_body_0_1", DisplayText.EscapeName(name), DisplayText.EscapeName(name)),
        LocalizeHelper.Format("dc_bt/f_dc_connected_confirmation_title_0", DisplayText.EscapeName(name))));
}
