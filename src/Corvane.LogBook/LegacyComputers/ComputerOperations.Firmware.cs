using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.DiveComputers;

namespace Corvane.LogBook.LegacyComputers;

/// <content>Another firmware, from the maker or from a file.</content>
public sealed partial class ComputerOperations
{
    /// <summary>It is a firmware that is on its way, not a picture.</summary>
    private bool _isInstalling;

    private string FirmwarePath => Path.Combine(_services.Profile.Session!.Account.Config.DataPath, "firmware");

    private string InstalledVersion => Computer.SoftwareVersion.Split(' ')[0];

    public async Task UpdateFirmware()
    {
        if (await FetchCatalogue() is not { } response) return;
        if (response.FirmwareManifest is null)
        {
            var hasNoNetwork = response.ErrorCode == RefreshFirmwareResponse.ErrorCodes.NO_INTERNET;
            await Tell(hasNoNetwork ? "profile/internet_not_on_string" : "dc_bt/could_not_fetch_updates", "common/error", AlertIcon.Error);
            return;
        }

        var entries = FirmwareManager.GetFirmwareListForDiveComputer(response.FirmwareManifest, Computer);
        if (entries.Count == 0)
        {
            await Tell("dc_bt/no_firmware_update_available", "dc_bt/no_firmware_title_string");
            return;
        }

        string[] options = [.. entries.Select(entry => $"{GetLanguageName(entry.Language)} ({entry.Version})")];
        if (await MachinePorts.Dialogs.Choose("settings/select_language_string", options, selected: 0, _connection.Token) is not { } choice) return;
        var isInstalled = entries[choice].Version == CoreFirmwareHelper.FirmwareVersionToInt(InstalledVersion) && entries[choice].Language == Computer.GetFirmwareLangMap();
        if (await (isInstalled ? ConfirmSameAgain() : ConfirmInstall(options[choice]))) await Install(entries[choice]);
    }

    /// <summary>For divers whom support has sent a file.</summary>
    public async Task InstallFirmwareFromFile()
    {
        var connection = _connection.Token;
        var warning = new Alert("dc_bt/custom_fw_click_warning", "dc_bt/install_firmware_from_file", AlertIcon.Info, "settings/choose_file", "common/back");
        if (await MachinePorts.Dialogs.Show(warning, connection) != AlertAnswer.Affirmed || await FirmwareHelper.BrowseForFirmwareFile() is not { } path) return;
        var image = await Task.Run(() => FirmwareSupportUtil.Read(path));
        if (FirmwareAESUtil.GetTargetId(image) is not { } target)
        {
            await Tell("dc_bt/no_firmware_file", "dc_bt/firmware_error_title_string", AlertIcon.Error);
            return;
        }

        var isOfAnother = FirmwareSupportUtil.IsOfAnotherModel(target, Computer.ToCachedLinkedDevice(), out var model);
        if (isOfAnother && !await DiveComputerDialogues.ConfirmFirmwareOfAnotherModel(model, Computer.FriendlyNameOrModelName())) return;
        if (!await ConfirmInstall(Path.GetFileName(path)) || connection.IsCancellationRequested) return;
        // A program that takes lines is given a path of ours.
        WholeFile.Write(FirmwarePath, image);
        await BeginInstall();
        await _manager.DownloadFirmware(FirmwarePath);
    }

    /// <summary>The catalogue may have a language that no text of ours names.</summary>
    private static string GetLanguageName(string language) => LocalizeHelper.Translate(LocalizeHelper.TermOf("settings", language)) ?? language;

    /// <summary>None when the diver doesn't wait for it, or the dive computer has gone.</summary>
    private async Task<RefreshFirmwareResponse?> FetchCatalogue()
    {
        using var dialog = MachinePorts.Dialogs.ShowProgress("dc_bt/firmware_update", "dc_bt/firmware_retrieve_firmware_list", canCancel: true);
        using var end = CancellationTokenSource.CreateLinkedTokenSource(dialog.Cancelled, _connection.Token);
        try
        {
            return await FirmwareManager.RefreshFirmwareList().WaitAsync(end.Token);
        }
        catch (OperationCanceledException)
        {
            return null;
        }
    }

    /// <summary>What it does is the second choice here: the diver has all there is to have.</summary>
    private async Task<bool> ConfirmSameAgain()
    {
        var text = LocalizeHelper.Format(
            "dc_bt/f_latest_already_clear_tissues_0_1_2", DisplayText.EscapeName(Computer.FriendlyNameOrModelName()), Computer.GetFirmwareLangMap(), DisplayText.EscapeName(InstalledVersion));
        return await MachinePorts.Dialogs.Show(new Alert(text, "dc_bt/firmware_detection", AlertIcon.Info, "common/cancel", "common/proceed"), _connection.Token) == AlertAnswer.Dismissed;
    }

    private async Task<bool> ConfirmInstall(string firmware)
    {
        var language = Computer.GetFirmwareLangMap();
        var text = LocalizeHelper.Format(
            "dc_bt/f_on_update_firmware_button_click_0_1_2_3",
            DisplayText.EscapeName(Computer.FriendlyNameOrModelName()),
            language == LegacyDiveComputerToCachedLinkDeviceExtension.UnspecifiedLanguage ? LocalizeHelper.Get("dc_bt/unknown_language") : language,
            DisplayText.EscapeName(InstalledVersion),
            DisplayText.EscapeName(firmware));
        var question = new Alert(text, "dc_bt/firmware_detection", AlertIcon.Info, "common/proceed", "common/cancel") { EnterAffirms = false };
        return await MachinePorts.Dialogs.Show(question, _connection.Token) == AlertAnswer.Affirmed;
    }

    private async Task BeginInstall()
    {
        _isInstalling = true;
        _loading.Show();
        await SpeedUp();
    }

    private async Task Install(FirmwareInformation firmware)
    {
        await BeginInstall();
        var result = await new FirmwareManager(_manager).BeginFirmwareUpdate(firmware, FirmwarePath);
        if (result.ErrorCode == InstallFirmwareResult.ErrorCodes.SUCCESS) return;
        _loading.Hide();
        await Tell("dc_bt/firmware_update_could_not_be_downloaded", "dc_bt/firmware_error_title_string");
    }

    private void TellInstalled()
    {
        _loading.Hide();
        if (_isInstalling) _ = DiveComputerDialogues.ShowFirmwareTransferSuccess();
    }
}
