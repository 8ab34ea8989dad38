using Corvane.DeviceProtocol;
using Corvane.Dives;

namespace Corvane.LogBook.DiveComputers;

/// <summary>The firmware that the maker offers, as far as it is known here. There is one for the application.</summary>
/// <remarks>For the main thread.</remarks>
public sealed class FirmwareCache
{
    private const int SecondsGoodEnough = 30 * 60;

    public FirmwareCacheModel CacheData { get; } = new();

    /// <summary>Fetches what the cloud knows of the models, as JSON. Without a cloud that is nothing.</summary>
    public Func<Task<string?>> AskCloud { get; init; } = () => Task.FromResult<string?>(null);

    public Task UpdateCache() => FetchXmlDataAsync();

    /// <summary>Fetches the catalogue, unless that went well a moment ago. One that cannot be read leaves the former.</summary>
    public async Task<FirmwareInformationResponse> FetchXmlDataAsync()
    {
        await MachinePorts.MainLoop.NextFrame();
        if (CacheData.LastFetchResponse is { Success: true } recent && CoreFirmwareHelper.LocalTimeStamp < CacheData.NextFetchTime) return recent;
        return CacheData.LastFetchResponse = await Fetch();
    }

    /// <summary>The firmware for a firmware id; a failure as long as the last catalogue failed, or none was fetched.</summary>
    public FirmwareInformationResponse GetFirmwareFilterResponseForDiveComputer(string? firmwareId, bool englishOnly)
        => CacheData is { LastFetchResponse.Success: true, FirmwareManifestDocument: { } catalogue }
            ? FirmwareXMLSupport.GetFirmwareListForDiveComputer(catalogue, firmwareId, englishOnly)
            : CacheData.LastFetchResponse ?? new();

    public string GetProductPageUrlForDevice(string? modelName) => FirmwareXMLSupport.GetFirmwareSupportUrl(modelName, CacheData.FirmwareManifestDocument);

    /// <summary>The image at an address. A file of its name in the firmware folder takes its place.</summary>
    public static async Task<FirmwareResponse> GetFirmwareBytesAsync(Uri? firmwareUri)
    {
        try
        {
            return new() { Success = true, FirmwareBytes = GetAvailableLocalFirmware(firmwareUri) ?? await FirmwareHelper.DownloadFirmwareBytesAsync(firmwareUri) };
        }
        catch (Exception ex) when (ex is HttpRequestException or TimeoutException or IOException or UnauthorizedAccessException)
        {
            return new() { ErrorCode = -1, ErrorMessage = ex.Message, Exception = ex };
        }
    }

    public static byte[]? GetAvailableLocalFirmware(Uri? firmwareUri)
    {
        if (firmwareUri is null) return null;
        var path = Path.Combine(CoreFirmwareHelper.FirmwarePath, SafeFileName.FromPath(Uri.UnescapeDataString(firmwareUri.AbsolutePath)));
        return PatientFile.ReadBytes(path).ValueOrDefault;
    }

    private async Task<FirmwareInformationResponse> Fetch()
    {
        string text;
        try
        {
            text = await FWXMLFetcher.FetchFirmwareXMLForDiveComputer();
        }
        catch (Exception ex) when (ex is HttpRequestException or TimeoutException)
        {
            return new() { ErrorCode = RefreshFirmwareResponse.ErrorCodes.NO_INTERNET, ErrorMessage = ex.Message, Exception = ex };
        }

        if (FirmwareXMLSupport.ParseManifestXmlDocument(text) is not { } catalogue) return new() { ErrorCode = RefreshFirmwareResponse.ErrorCodes.XML_PARSE_EXCEPTION };
        CacheData.FirmwareManifestDocument = catalogue;
        CacheData.NextFetchTime = CoreFirmwareHelper.LocalTimeStamp + SecondsGoodEnough;
        KeepCopy(text);
        return new() { Success = true };
    }

    private static void KeepCopy(string text)
    {
        try
        {
            FirmwareXMLSupport.WriteFirmwareXml(text);
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            LogManager.Trace("The firmware catalogue is not kept: " + ex.Message, LogManager.LOGLEVEL.WARNING);
        }
    }
}
