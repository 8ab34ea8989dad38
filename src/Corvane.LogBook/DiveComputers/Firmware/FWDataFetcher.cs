namespace Corvane.LogBook.DiveComputers;

/// <summary>
/// Reads what is known of the models, wherever it stands. A source that makes no sense knows nothing. Only a file that cannot be
/// read is a failure, since what it holds must not be written over.
/// </summary>
public static class FWDataFetcher
{
    internal static string ShippedPath => Path.Combine(CoreFirmwareHelper.AsboluteFirmwarePathBuild, "FirmwareData.json");

    internal static string LivePath => Path.Combine(CoreFirmwareHelper.FirmwarePath, "FirmwareData.json");

    /// <summary>A new installation has learned nothing yet.</summary>
    public static ClientFirmwareProductData GetLiveFirmwareData() => Read<ClientFirmwareProductData>(LivePath, LogManager.LOGLEVEL.DEBUG);

    public static FirmwareProductSupportData GetFirmwareDataLive() => GetLiveFirmwareData().Data;

    /// <summary>What ships with the application.</summary>
    public static FirmwareProductSupportData GetFirmwareDataBuild() => DiveComputerModels.Describe(Read<FirmwareProductSupportData>(ShippedPath));

    /// <summary>What the cloud knows of the models, as JSON.</summary>
    /// <param name="askCloud">See <see cref="FirmwareCache.AskCloud"/>.</param>
    public static async Task<string> FetchOnlineFirmwareDataAsync(Func<Task<string?>> askCloud)
    {
        try
        {
            return await askCloud() is { Length: > 0 } json ? json : "{}";
        }
        catch (Exception ex)
        {
            LogManager.Trace("FirmwareHelper.FetchFirmwareDataAsync: Failed to download firmware data from server. " + ex.Message, LogManager.LOGLEVEL.WARNING);
            return "{}";
        }
    }

    private static T Read<T>(string path, LogManager.LOGLEVEL whenMissing = LogManager.LOGLEVEL.ERROR) where T : new()
    {
        try
        {
            if (PatientFile.ReadText(path).ValueOrDefault is { } text) return text.FromJson<T>() ?? new();
            LogManager.Trace(path + " is missing.", whenMissing);
        }
        catch (Newtonsoft.Json.JsonException ex)
        {
            LogManager.Trace($"{path} cannot be read: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }

        return new();
    }
}
