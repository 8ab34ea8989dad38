/*
 * Tells the diver how a firmware update stands and asks before one starts. Questions go through
 * ConfirmInstall or ConfirmCommandBlocking, which reduce the dialog's answer to a bool. Only
 * ShowAvailableLanguagesFirmware goes on to start an installation itself; the other questions
 * leave that to their caller. Both transfer results pass through OfferFirmwareTroubleshooting,
 * from which the diver can reach the troubleshooting text and then an email to support.
 */
using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <content>Firmware, and what else ends the connection.</content>
public static partial class DiveComputerDialogues
{
    public static Task ShowNoFirmwareUpdateAvailable()
        => MachinePorts.Dialogs.Show(new Alert("dc_bt/no_firmware_update_available", "dc_bt/firmware_error_title_string"));

    public static Task ShowNoFirmwareCatalogue()
        => MachinePorts.Dialogs.Show(new Alert("dc_bt/could_not_fetch_updates", "dc_bt/firmware_error_title_string", AlertIcon.Error));

    public static Task ShowNoFirmwareUpdate()
        => MachinePorts.Dialogs.Show(new Alert("dc_bt/firmware_update_could_not_be_downloaded", "dc_bt/firmware_error_title_string"));

    public static Task ShowLanguageAlreadyInstalled(string firmwareLanguage)
        => Explain(LocalizeHelper.Format("dc_bt/f_language_already_installed_0", DisplayText.EscapeName(firmwareLanguage)), "dc_bt/firmware_update");

    public static Task ShowNoFirmwareLanguageAvailable(string? currentLanguage) => MachinePorts.Dialogs.Show(new Alert(
        LocalizeHelper.Format("dc_bt/f_there_is_no_language_available_0", DisplayText.EscapeName(currentLanguage)), "dc_bt/firmware_error_title_string"));

    /// <summary>Whether the diver, who has asked for an update, wants this one.</summary>
    public static Task<bool> ShowFirmwareUpdateVersionAsync(int targetVersion, DCDeviceAgent agent)
        => ConfirmInstall(DescribeFirmware(targetVersion, agent), "dc_bt/install_firmware_update");

    /// <summary>Names the dive computer: the diver may have several.</summary>
    public static string DescribeFirmware(int targetVersion, DCDeviceAgent agent)
    {
        // Only an older installed version gets the "new version" wording. With a target of 92, an
        // installed 90 is offered as new, while 92 and also 93 get the "same version" text.
        var offer = agent.CachedLinkedDevice.FirmwareVersion < targetVersion ? "dc_bt/f_update_firmware_with_new_version_0" : "dc_bt/f_update_firmware_with_same_version_0";
        return $"{DisplayText.EscapeName(agent.CustomOrDefaultName)}: {LocalizeHelper.Format(offer, targetVersion)}";
    }

    /// <summary>Lets the diver choose a language and installs its firmware.</summary>
    public static async Task ShowAvailableLanguagesFirmware(DCDeviceAgent agent, IReadOnlyList<FirmwareInformation> availableFirmware)
    {
        // One entry for each language, however many firmwares share it. The dialog answers with an
        // index into this array, so the array must stay as it was shown.
        string[] languages = [.. availableFirmware.Select(firmware => firmware.Language).Distinct()];
        // No choice ends it here with nothing installed. Index 0 is a real choice and passes the
        // pattern, which rejects only null.
        if (await MachinePorts.Dialogs.Choose("settings/select_language_string", languages, selected: 0) is not { } choice) return;
        // The escaped name is for display only; the installation below gets the unescaped
        // languages[choice].
        var language = DisplayText.EscapeName(languages[choice]);
        var text = LocalizeHelper.Format("dc_bt/f_install_language_0_1", DisplayText.EscapeName(agent.CustomOrDefaultName), language);
        if (await ConfirmInstall(text, $"{LocalizeHelper.Get("dc_bt/install")} {language}")) await FirmwareSupportUtil.UpdateFromLanguage(languages[choice], agent, availableFirmware);
    }

    /// <summary>
    /// The warnings are added here because ConfirmCommandBlocking, unlike ConfirmInstall, shows its
    /// text as it is.
    /// </summary>
    public static Task<bool> ConfirmFirmwareFileUpdate() => ConfirmCommandBlocking(WithFirmwareWarnings(LocalizeHelper.Get("dc_bt/custom_fw_click_warning")));

    /// <summary>A firmware is about to go to a model that it isn't made for.</summary>
    public static Task<bool> ConfirmFirmwareOfAnotherModel(string? model, string computer) => ConfirmCommandBlocking(
        LocalizeHelper.Format("dc_bt/f_firmware_of_another_model_0_1", DisplayText.EscapeName(model), DisplayText.EscapeName(computer)));

    /// <summary>
    /// Enter confirms here, unlike in the firmware questions, which leave enterAffirms false.
    /// </summary>
    public static Task<bool> EnsureDisconnectConfirmation() => ConfirmCommandBlocking("dc_bt/dc_will_disconnect", enterAffirms: true);

    public static Task ShowFirmwareTransferSuccess() => OfferFirmwareTroubleshooting(new Alert("dc_bt/firmware_transfer_success", "dc_bt/firmware_success_check_title"));

    /// <summary>What failed on this side has no code, and says itself what to do.</summary>
    public static Task ShowFirmwareTransferFail(int code, string? errorMsg)
    {
        var reason = DisplayText.Escape(LanguageBTErrorMessageFriendly.GetErrorMessageWithName(code, errorMsg));
        // A negative code is left out and the reason stands alone. From zero up the code is shown:
        // 5 gives the general failure text, a blank line and "[5]" before the reason.
        var text = code < 0 ? reason : $"{LocalizeHelper.Get("dc_bt/firmware_transfer_fail")}\n\n[{code}] {reason}";
        return OfferFirmwareTroubleshooting(new Alert(text, "dc_bt/firmware_transfer_fail_title"));
    }

    public static async Task ShowFirmwareTroubleShooting()
    {
        var text = $"{LocalizeHelper.Get("dc_bt/firmware_trouble_shooting_desktop")}\n\n{LocalizeHelper.Format("support/f_please_contact_support_0", UrlSource.SupportEmail)}";
        // The email button takes the dismissive place, so Dismissed is the answer that opens the
        // email and Affirmed merely closes.
        var answer = await MachinePorts.Dialogs.Show(new Alert(text, "common/troubleshooting", AlertIcon.Info, "common/close", "common/email"));
        if (answer == AlertAnswer.Dismissed) await EmailUtil.OpenEmailSupport(LocalizeHelper.Get("support/label_support"));
    }

    /// <summary>
    /// Adds the firmware warnings itself, so callers pass text without them, with names already
    /// escaped. Any answer but Affirmed counts as no, and Enter doesn't start the installation.
    /// </summary>
    private static async Task<bool> ConfirmInstall(string text, string title)
        => await MachinePorts.Dialogs.Show(new Alert(WithFirmwareWarnings(text), title, AlertIcon.Info, "dc_bt/install", "common/cancel") { EnterAffirms = false }) == AlertAnswer.Affirmed;

    private static async Task<bool> ConfirmCommandBlocking(string text, bool enterAffirms = false)
        => await MachinePorts.Dialogs.Show(new Alert(text, "common/alert", AlertIcon.Info, "common/confirm", "common/cancel") { EnterAffirms = enterAffirms }) == AlertAnswer.Affirmed;

    /// <summary>
    /// The result holds color markup, so foreign names must be escaped before they come in, not
    /// afterwards.
    /// </summary>
    private static string WithFirmwareWarnings(string text)
        => $"{text}\n\n{LocalizeHelper.Get("dc_bt/dc_will_disconnect")}\n\n<color=red>{LocalizeHelper.Get("common/warning")}: {LocalizeHelper.Get("dc_bt/tissues_will_be_cleared")}</color>";

    /// <summary>
    /// Replaces whatever button captions the alert came with. The task ends only after the
    /// troubleshooting dialog, if the diver opens it, has ended too.
    /// </summary>
    private static async Task OfferFirmwareTroubleshooting(Alert alert)
    {
        var answer = await MachinePorts.Dialogs.Show(alert with { Affirmative = "common/ok", Dismissive = "common/troubleshooting" });
        if (answer == AlertAnswer.Dismissed) await ShowFirmwareTroubleShooting();
    }
}
