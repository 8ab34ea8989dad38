using System.Xml.Linq;
using Corvane.DeviceProtocol;
using Corvane.Dives;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Finds firmware for the older dive computers and has the older command manager send it.</summary>
public sealed class FirmwareManager(ICommandManager commandManager)
{
    /// <summary>Fetches the firmware catalogue anew, each time.</summary>
    public static async Task<RefreshFirmwareResponse> RefreshFirmwareList()
    {
        try
        {
            var catalogue = FirmwareXMLSupport.ParseManifestXmlDocument(await FWXMLFetcher.FetchFirmwareXMLForDiveComputer());
            return new(catalogue, catalogue is null ? RefreshFirmwareResponse.ErrorCodes.XML_PARSE_EXCEPTION : 0);
        }
        catch (Exception ex) when (ex is HttpRequestException or TimeoutException)
        {
            LogManager.Trace("The firmware catalogue cannot be fetched: " + ex.Message, LogManager.LOGLEVEL.ERROR);
            return new(null, RefreshFirmwareResponse.ErrorCodes.NO_INTERNET);
        }
    }

    public static IReadOnlyList<FirmwareInformation> GetFirmwareListForDiveComputer(XDocument? firmwareManifest, DiveComputer? diveComputer)
        => firmwareManifest is null || diveComputer is null ? [] : FirmwareXMLSupport.GetFirmwareListForDiveComputer(
            firmwareManifest,
            diveComputer.HardwareType,
            IsOnlyEnglishCertified(diveComputer) || IsEnglishOnlyAvailable(diveComputer)).FirmwareInformationList;

    public static bool IsOnlyEnglishCertified(DiveComputer diveComputer) => diveComputer is { FirmwareType: DiveComputer.FirmwareTypeLoopbus, Oem: not 0 };

    public static bool IsEnglishOnlyAvailable(DiveComputer diveComputer)
        => new[] { DiveComputersConstId.Brennic, DiveComputersConstId.Ovik }.Contains(diveComputer.Description, StringComparer.OrdinalIgnoreCase);

    /// <summary>Downloads the firmware and hands it over. The command manager itself tells how the transfer goes.</summary>
    public async Task<InstallFirmwareResult> BeginFirmwareUpdate(FirmwareInformation selectedFirmware, string firmwareFileDownloadPath)
    {
        try
        {
            WholeFile.Write(firmwareFileDownloadPath, await FirmwareHelper.DownloadFirmwareBytesAsync(selectedFirmware.Uri));
        }
        catch (Exception ex) when (ex is HttpRequestException or TimeoutException or IOException or UnauthorizedAccessException)
        {
            LogManager.Trace($"The firmware at {selectedFirmware.Uri} cannot be downloaded: {ex.Message}", LogManager.LOGLEVEL.ERROR);
            return new(InstallFirmwareResult.ErrorCodes.UNABLE_TO_DOWNLOAD_FIRMWARE_FILE);
        }

        commandManager.DownloadFirmware(firmwareFileDownloadPath);
        return new(InstallFirmwareResult.ErrorCodes.SUCCESS);
    }
}
