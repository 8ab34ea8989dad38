using Newtonsoft.Json;

namespace Corvane.LogBook.Cloud;

/// <summary>Knows the keys of web services that the cloud gives to each installation.</summary>
internal sealed class ConfigDataSetController(ConfigDataSetFetcher fetcher)
{
    /// <summary>Leaves the application time for more urgent things at its start.</summary>
    private static readonly TimeSpan Pause = TimeSpan.FromMilliseconds(200);

    /// <summary>None until the cloud has told them.</summary>
    public WebServicesApiKeys? WebServicesApiKeys { get; private set; }

    /// <summary>Returns at once.</summary>
    public void PopulateConfigs() => _ = SetApiKeys();

    public async Task SetApiKeys()
    {
        await Task.Delay(Pause, MachinePorts.Clock);
        try
        {
            WebServicesApiKeys = (await fetcher.FetchWebApiKeysFromCloud() ?? throw new JsonException()).FromJson<WebServicesApiKeys>();
        }
        catch (JsonException)
        {
            // The error would quote the keys.
            LogManager.Trace("Deserialization of api keys failed. You screwed this up.", LogManager.LOGLEVEL.ERROR);
        }
    }
}
