using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Brings the firmware of a connected dive computer up to date, into another language, or to what the diver has as a file.</summary>
/// <remarks>For the main thread.</remarks>
public static class FirmwareSupportUtil
{
    /// <summary>Some are certified in English only.</summary>
    public static bool EnglishFirmwareOnly(CachedLinkedDevice computer) => computer is { FirmwareType: DiveComputer.FirmwareTypeLoopbus, OEM: not 0 };

    /// <summary>The firmware for the dive computer in its language, in the order of the catalogue; none when there is no catalogue.</summary>
    public static IReadOnlyList<FirmwareInformation> GetAvailableFirmware(DCDeviceAgent agent, FirmwareCache cache)
        => GetFirmwareOfGivenLanguage(UpdateModelLanguageOptions(agent, cache), agent.CachedLinkedDevice.FirmwareLanguage);

    /// <summary>The same in all languages.</summary>
    public static IReadOnlyList<FirmwareInformation> UpdateModelLanguageOptions(DCDeviceAgent agent, FirmwareCache cache)
        => cache.GetFirmwareFilterResponseForDiveComputer(agent.CachedLinkedDevice.FWID, EnglishFirmwareOnly(agent.CachedLinkedDevice)).FirmwareInformationList;

    public static IReadOnlyList<FirmwareInformation> GetFirmwareOfGivenLanguage(IReadOnlyList<FirmwareInformation> allFirmware, string? language)
        => [.. allFirmware.Where(firmware => string.Equals(firmware.Language, language, StringComparison.OrdinalIgnoreCase))];

    /// <summary>Newer firmware than the dive computer has; none when there is none. What the catalogue names first counts.</summary>
    public static FirmwareInformation? FindUpdate(DCDeviceAgent agent, FirmwareCache cache)
        => GetAvailableFirmware(agent, cache) is [var firmware, ..] && agent.CachedLinkedDevice.FirmwareVersion < firmware.Version ? firmware : null;

    /// <summary>For a dive computer that was connected just now. The diver hears once of each newer firmware.</summary>
    public static void FirmwareUpdateCheckOnConnect(DCDeviceAgent agent, FirmwareCache cache)
    {
        var told = $"FirmwareTold_{agent.SerialNumber:X}";
        if (!agent.IsConnected || FindUpdate(agent, cache) is not { } firmware || firmware.Version == Preferences.GetInt(told)) return;
        Preferences.SetInt(told, firmware.Version);
        agent.ConnectionRelay.TellOfFirmware(firmware.Version);
    }

    /// <summary>For a diver who asks for an update: offers it, or says why there is none.</summary>
    public static async Task OfferUpdate(DCDeviceAgent agent, FirmwareCache cache)
    {
        if (!await HasCatalogue(cache)) return;
        if (GetAvailableFirmware(agent, cache) is [var firmware, ..]) await FirmwareUpdateMacroFunction(agent, firmware);
        else await DiveComputerDialogues.ShowNoFirmwareUpdateAvailable();
    }

    /// <summary>The same for another language.</summary>
    public static async Task OfferLanguages(DCDeviceAgent agent, FirmwareCache cache)
    {
        if (!await HasCatalogue(cache)) return;
        if (UpdateModelLanguageOptions(agent, cache) is { Count: > 0 } languages) await DiveComputerDialogues.ShowAvailableLanguagesFirmware(agent, languages);
        else await DiveComputerDialogues.ShowNoFirmwareLanguageAvailable(agent.CachedLinkedDevice.FirmwareLanguage);
    }

    /// <summary>Installs the firmware if the diver wants it.</summary>
    public static async Task FirmwareUpdateMacroFunction(DCDeviceAgent agent, FirmwareInformation firmware)
    {
        if (await DiveComputerDialogues.ShowFirmwareUpdateVersionAsync(firmware.Version, agent)) await Install(agent, () => FirmwareCache.GetFirmwareBytesAsync(firmware.Uri));
    }

    /// <param name="language">One of those in the list.</param>
    public static Task UpdateFromLanguage(string language, DCDeviceAgent agent, IReadOnlyList<FirmwareInformation> installableFirmware)
        => Install(agent, () => FirmwareCache.GetFirmwareBytesAsync(installableFirmware.First(firmware => firmware.Language == language).Uri));

    /// <summary>The model of a file that the dive computer took is remembered, unless it was known.</summary>
    public static async Task UpdateFirmwareFromFile(string path, DCDeviceAgent agent)
    {
        var image = await Task.Run(() => Read(path));
        if (!await Install(agent, () => Task.FromResult(new FirmwareResponse { Success = true, FirmwareBytes = image })) || agent.CachedLinkedDevice.DeviceName is not { Length: > 0 } model) return;
        await Task.Run(() => FirmwareDataUtility.AddFirmwareDataLive(FirmwareDataSupport.FirmwareData, FirmwareAESUtil.GetTargetId(image)!, model));
    }

    /// <summary>One that could not be fetched before is tried again. The diver is told when that fails.</summary>
    private static async Task<bool> HasCatalogue(FirmwareCache cache)
    {
        if ((await cache.FetchXmlDataAsync()).Success) return true;
        await DiveComputerDialogues.ShowNoFirmwareCatalogue();
        return false;
    }

    /// <summary>Empty when it can't be read.</summary>
    internal static byte[] Read(string path)
    {
        try
        {
            var file = new FileInfo(File.Exists(path) ? path : FirmwareAESUtil.NormalizeFirmwarePath(path));
            return file.Length > FirmwareHelper.LongestImage ? [] : PatientFile.ReadBytes(file.FullName).Value;
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            LogManager.Trace($"The firmware file cannot be read: {ex.Message}", LogManager.LOGLEVEL.ERROR);
            return [];
        }
    }

    private static async Task<bool> Install(DCDeviceAgent agent, Func<Task<FirmwareResponse>> getImage)
    {
        var result = await agent.Tell(CommandEvent.UPLOAD_FIRMWARE, async communicator => await Send(agent, communicator, await getImage()));
        if (result is not { Success: true }) return false;
        _ = DiveComputerDialogues.ShowFirmwareTransferSuccess();
        return true;
    }

    /// <summary>None when the diver thought better of it.</summary>
    private static async Task<UploadFirmwareResult?> Send(DCDeviceAgent agent, IDeviceCommunicator communicator, FirmwareResponse image)
    {
        if (!image.Success) return AgentCommand.Failure<UploadFirmwareResult>("dc_bt/firmware_update_could_not_be_downloaded");
        if (FirmwareAESUtil.GetTargetId(image.FirmwareBytes) is not { } target) return AgentCommand.Failure<UploadFirmwareResult>("dc_bt/no_firmware_file");
        if (IsOfAnotherModel(target, agent.CachedLinkedDevice, out var model) && !await DiveComputerDialogues.ConfirmFirmwareOfAnotherModel(model, agent.CustomOrDefaultName)) return null;
        // All this may have taken its time.
        if (agent.ConnectedDevice?.Communicator != communicator) return AgentCommand.Interrupted<UploadFirmwareResult>();

        // What came behind this can no longer be said.
        agent.DCCommandQ.Clear();
        var (fwid, version) = (agent.CachedLinkedDevice.FWID, agent.CachedLinkedDevice.FirmwareVersion);
        LogManager.Trace($"{fwid} version {version} gets {image.FirmwareBytes.Length} bytes of firmware for {target}.", LogManager.LOGLEVEL.GENERAL);
        return await communicator.SendFirmwareUpdateAsync(image.FirmwareBytes);
    }

    /// <param name="target">The firmware id for which the image is made.</param>
    internal static bool IsOfAnotherModel(string target, CachedLinkedDevice computer, out string? model)
    {
        var made = FirmwareDataSupport.GetDataByFWID(target);
        model = made?.ProductName;
        return made is { ProductId: >= 0 } && !made.FWIDs.Contains(computer.FWID) && model != computer.DeviceName;
    }
}
