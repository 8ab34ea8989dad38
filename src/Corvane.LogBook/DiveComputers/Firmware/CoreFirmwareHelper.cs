using System.Globalization;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Keeps up to date what is known of the models, and says where firmware lies.</summary>
public static class CoreFirmwareHelper
{
    public const string FIRMWARE_FOLDER_NAME = "firmware";

    /// <summary>Preference: the firmware file that was chosen last.</summary>
    public const string IMPORT_LAST_SAVED_FIRMWARE_KEY = "IMPORT_LAST_SAVED_FIRMWARE_KEY";

    /// <summary>For firmware files that need not be downloaded, and for what was learned of the models.</summary>
    public static string FirmwarePath => Path.Combine(PersistentData.Folder, FIRMWARE_FOLDER_NAME);

    /// <summary>What ships with the application.</summary>
    public static string AsboluteFirmwarePathBuild => Path.Combine(FileUtil.ShippedFolder, FIRMWARE_FOLDER_NAME);

    /// <summary>Seconds of the local clock.</summary>
    internal static long LocalTimeStamp => MachinePorts.Clock.GetLocalNow().DateTime.ToLocalUnixTimeStamp();

    /// <summary>The number in a catalogue's version: "v92" is 92 and "1.0.5" is 105; 0 when it is none.</summary>
    public static int FirmwareVersionToInt(string input)
    {
        if (int.TryParse(string.Concat(input.Where(char.IsAsciiHexDigit)), NumberStyles.None, CultureInfo.InvariantCulture, out var version)) return version;
        LogManager.Trace($"\"{input}\" is no version of a firmware.", LogManager.LOGLEVEL.DEBUG);
        return 0;
    }

    public static void FirmwareFolderCheck() => Directory.CreateDirectory(FirmwarePath);

    public static void DeleteFirmwareFolder() => PatientFile.Delete(FirmwarePath);

    /// <summary>Looks for news of models and firmware, and for the pictures that these bring. A failure is no matter of the diver's.</summary>
    public static async Task UpdateFirmwareDataSets(FirmwareCache cache, StoredDiveComputerController computers, ImageLibrarySo imageLibrary)
    {
        try
        {
            var isSomeoneUnknown = !AreAllKnownDCSupported(computers.GetCachedLinkedDevices(), FirmwareDataSupport.FirmwareData);
            var data = await UpdateFirmwareDataSets(cache, forceUpdate: isSomeoneUnknown);
            await DCImageLibOnlineResourceUpdater.DownloadAndUpdateSessionImageLibrary(imageLibrary, data);
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The firmware data stay as they are: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }
    }

    /// <summary>Also fetches the firmware catalogue, unless that was done a moment ago.</summary>
    public static async Task<FirmwareProductSupportData> UpdateFirmwareDataSets(FirmwareCache cache, bool forceUpdate)
    {
        await cache.UpdateCache();
        if (!forceUpdate && FWDataFetcher.GetLiveFirmwareData() is var live && !FirmwareDataUtility.IsFirmwareDataExpired(live)) return live.Data;
        return await FirmwareDataUtility.RebuildLiveDataSetWithAllKnownData(
            FirmwareDataUtility.CreateFirmwareDataDictionaryFromXDocument(cache.CacheData.FirmwareManifestDocument), cache.AskCloud);
    }

    public static bool AreAllKnownDCSupported(IEnumerable<CachedLinkedDevice> devices, FirmwareProductSupportData data)
        => devices.All(device => data.GetByFWID(device.FWID) is { ProductId: >= 0 });
}
