using Corvane.LogBook.DiveComputers;

namespace Corvane.App.DiveComputers;

/// <summary>The ways to another firmware, and its transfer. Closes when the dive computer hangs up to install it.</summary>
public sealed partial class FirmwareUpdatePanel : DiveComputerPage
{
    public FirmwareUpdatePanel()
    {
        InitializeComponent();
        Help.Click += (_, _) => _ = DiveComputerDialogues.ShowFirmwareTroubleShooting();
        FirmwareUpdateButton.Click += (_, _) => _ = UpdateFirmware();
        SetFirmwareLanguageButton.Click += (_, _) => _ = SetLanguage();
        UpdateFirmwareFromFileButton.Click += (_, _) => _ = UpdateFromFile();
    }

    protected override bool IsOver => !Agent.IsConnected;

    protected override void Follow()
    {
        base.Follow();
        Running.Follow(Agent);
    }

    protected override void Refresh()
    {
        var computer = Agent.CachedLinkedDevice;
        Installed.Text = LocalizeHelper.Format("dc_bt/f_dc_fw_0", $"{computer.FirmwareVersion} {computer.FirmwareLanguage}");
        var update = FirmwareSupportUtil.FindUpdate(Agent, Module.Firmware);
        Offer.Text = update is null
            ? LocalizeHelper.Get("dc_bt/no_firmware_update_available")
            : LocalizeHelper.Format("dc_bt/f_update_firmware_with_new_version_0", update.Version);
        FirmwareUpdateButton.Classes.Set("accent", update is not null);

        var isSending = Agent.DCCommandQ.CurrentCommand()?.SubjectId == CommandEvent.UPLOAD_FIRMWARE;
        Running.IsVisible = isSending;
        if (isSending) Running.Show(DiveComputerTask.GetAll(Agent.DCCommandQ)[0]);
        FirmwareUpdateButton.IsEnabled = Others.IsEnabled = !Agent.DCCommandQ.WillCurrentCommandDisconnect();
    }

    private Task UpdateFirmware() => FirmwareSupportUtil.GetAvailableFirmware(Agent, Module.Firmware) is [var firmware, ..]
        ? FirmwareSupportUtil.FirmwareUpdateMacroFunction(Agent, firmware)
        : DiveComputerDialogues.ShowNoFirmwareUpdateAvailable();

    private Task SetLanguage() => FirmwareSupportUtil.UpdateModelLanguageOptions(Agent, Module.Firmware) is { Count: > 0 } languages
        ? DiveComputerDialogues.ShowAvailableLanguagesFirmware(Agent, languages)
        : DiveComputerDialogues.ShowNoFirmwareLanguageAvailable(Agent.CachedLinkedDevice.FirmwareLanguage);

    private async Task UpdateFromFile()
    {
        var agent = Agent;
        if (await DiveComputerDialogues.ConfirmFirmwareFileUpdate() && await FirmwareHelper.BrowseForFirmwareFile() is { } path)
            await FirmwareSupportUtil.UpdateFirmwareFromFile(path, agent);
    }
}
