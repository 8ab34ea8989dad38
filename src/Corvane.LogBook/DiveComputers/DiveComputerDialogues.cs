using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>What the diver is told and asked about dive computers.</summary>
public static partial class DiveComputerDialogues
{
    /// <summary>The dialog that shows a connection coming about has gone, whoever closed it.</summary>
    public static event Action? onConnectionWindowDismissed;

    /// <summary>The code's own text, and for support the message when it says something else.</summary>
    public static Task ShowErrorDialogue(int resultErrorCode, string? resultErrorMessage)
    {
        var text = LanguageBTErrorMessageFriendly.GetErrorMessageWithName(resultErrorCode, resultErrorMessage);
        if (resultErrorMessage is not null && !text.Contains(resultErrorMessage, StringComparison.Ordinal)) text += $"\n\n{resultErrorMessage}";
        var code = resultErrorCode < 0 ? "" : $"[{resultErrorCode}] ";
        return MachinePorts.Dialogs.Show(new Alert(code + DisplayText.Escape(text), "common/error", AlertIcon.Error, "common/close"));
    }

    public static Task ShowErrorDialogueWithCodeMessageTroubleShootDismissAction(int resultErrorCode, string? resultErrorMessage, string? exceptionMessage)
    {
        var text = LanguageBTErrorMessageFriendly.GetErrorMessageWithName(resultErrorCode, resultErrorMessage, isConnecting: true);
        return OfferTroubleshooting(new Alert($"[{resultErrorCode}] {DisplayText.Escape(text)}", "common/error").WithDetails(exceptionMessage ?? ""));
    }

    public static Task ShowErrorDialogueWithTroubleshooting(string body) => OfferTroubleshooting(new Alert(DisplayText.Escape(body), "common/error"));

    public static Task ShowConnectTroubleShooting()
    {
        List<string> paragraphs = [LocalizeHelper.Get("dc_bt/trouble_shooting_desktop")];
        if (Settings.IsMacOSVersionSupported(10, 15)) paragraphs.Add(LocalizeHelper.Get("dc_bt/bt_dual_mode_dc_not_working"));
        if (!Settings.UsesOlderBluetoothWindows) paragraphs.Add(LocalizeHelper.Get("dc_bt/switch_to_old_bluetooth_desktop"));
        paragraphs.Add(LocalizeHelper.Format("support/f_please_contact_support_0", UrlGetter.SupportEmailLink));
        var alert = new Alert(string.Join("\n\n", paragraphs), "common/troubleshooting", AlertIcon.Info, "common/close");
        return MachinePorts.Dialogs.Show(alert.WithSupportLinks(LocalizeHelper.Get("support/desktop_email_support_questionnaire")));
    }

    public static Task RestartPhoneTroubleShoot() => OfferTroubleshooting(new Alert("dc_bt/restart_phone_trouble_shoot", "common/troubleshooting"));

    public static Task ShowTurnOnBluetooth() => OfferTroubleshooting(new Alert("dc_bt/turn_bluetooth_on_mobile", "dc_bt/bluetooth_is_turned_off"));

    /// <summary>Stays until the attempt has ended. Its Cancel button only asks for that end.</summary>
    /// <param name="name">The dive computer.</param>
    /// <param name="attempt">Ends with the attempt.</param>
    /// <param name="cancel">Runs on the main thread.</param>
    public static Task ShowConnectingDialogueFromWizard(string name, Task attempt, Action cancel) => ShowConnecting("dc_bt/f_connecting_to_0", name, attempt, cancel);

    /// <inheritdoc cref="ShowConnectingDialogueFromWizard"/>
    public static Task ShowConnectingDialogue(string name, Task attempt, Action cancel) => ShowConnecting("dc_bt/connecting_to_dc_format", name, attempt, cancel);

    /// <summary>The pairing's PIN as the diver types or confirms it; none when they cancel, or when it is no longer needed.</summary>
    /// <param name="request">From the connector.</param>
    /// <param name="name">Of the dive computer that shows the PIN; empty when it isn't known.</param>
    /// <param name="attemptEnded">Nobody waits for the PIN any more.</param>
    public static Task<string?> ShowPinRequestDialog(PinCommand request, string name, CancellationToken attemptEnded)
    {
        var title = name.Length > 0 ? LocalizeHelper.Format("dc_bt/f_connecting_to_0", DisplayText.EscapeName(name)) : "common/confirm";
        return request.PairingKind switch
        {
            PinCommand.ConfirmPinMatch => ShowConfirmPinMatchDialog(request, title, attemptEnded),
            PinCommand.PairAnew => ConfirmNewPairing(title, attemptEnded),
            PinCommand.TypeOnDiveComputer => ShowNumberToType(request, title, attemptEnded),
            _ => MachinePorts.Dialogs.AskText(title, "dc_bt/requesting_pin", cancellation: attemptEnded),
        };
    }

    /// <summary>Asks whether to pair at all. The PIN is asked for afterwards.</summary>
    private static async Task<string?> ConfirmNewPairing(string title, CancellationToken attemptEnded)
    {
        var alert = new Alert("dc_bt/pairing_forgotten", title, AlertIcon.Info, "dc_bt/pair", "common/cancel");
        return await MachinePorts.Dialogs.Show(alert, attemptEnded) == AlertAnswer.Affirmed ? "" : null;
    }

    /// <summary>Stays until the diver has typed the number, which the dive computer tells.</summary>
    private static async Task<string?> ShowNumberToType(PinCommand request, string title, CancellationToken attemptEnded)
    {
        var text = LocalizeHelper.Format("dc_bt/f_type_on_dive_computer_0", DisplayText.EscapeName(request.Pin));
        await MachinePorts.Dialogs.Show(new Alert(text, title, AlertIcon.Info, "common/cancel"), attemptEnded);
        return null;
    }

    private static async Task<string?> ShowConfirmPinMatchDialog(PinCommand request, string title, CancellationToken attemptEnded)
    {
        var text = $"{LocalizeHelper.Get("dc_bt/requesting_pin")}\n\n{LocalizeHelper.Get("common/confirm")}: {DisplayText.EscapeName(request.Pin)}";
        var answer = await MachinePorts.Dialogs.Show(new Alert(text, title, AlertIcon.Info, "common/confirm", "common/cancel"), attemptEnded);
        return answer == AlertAnswer.Affirmed ? request.Pin : null;
    }

    private static async Task ShowConnecting(string term, string name, Task attempt, Action cancel)
    {
        using (var dialog = MachinePorts.Dialogs.ShowProgress("dc_bt/connecting", LocalizeHelper.Format(term, DisplayText.EscapeName(name)), canCancel: true))
        await using (dialog.Cancelled.Register(() => EventProcessor.instance.QueueEvent(cancel)))
            await attempt;
        onConnectionWindowDismissed.Raise();
    }

    private static async Task OfferTroubleshooting(Alert alert)
    {
        var answer = await MachinePorts.Dialogs.Show(alert with { Affirmative = "common/close", Dismissive = "common/troubleshooting" });
        if (answer == AlertAnswer.Dismissed) await ShowConnectTroubleShooting();
    }
}
