using Corvane.LogBook.Accounts;

namespace Corvane.LogBook.Cloud;

/// <summary>What the application has of the cloud for as long as it runs.</summary>
internal sealed class CloudClient
{
    private CloudClient(CloudDeployment deployment)
    {
        Login = new(deployment);
        Guests = new(Login);
        Service = new(Login, Guests);
        ConfigData = new(Guests);
        Login.OnSuccessLogin += response => RemoteDateObserver.UpdateClock(response.timeOffset);
        Service.OnVersionCheck += version => RemoteDateObserver.UpdateClock(version.timeOffset);
        Guests.OnServerStatus += status => RemoteDateObserver.UpdateClock(status.timeOffset);
    }

    public LambdAuthLogin Login { get; }

    public CloudServiceUnAuth Guests { get; }

    public CloudService Service { get; }

    public ConfigDataSetFetcher ConfigData { get; }

    /// <summary>None where the deployment names no cloud: the application then does without. Nothing is asked yet.</summary>
    public static CloudClient? Start(CloudDeployment deployment)
    {
        if (!deployment.HasCloud) return null;
        var client = new CloudClient(deployment);
        (AccountCloud.Login, AccountCloud.Service) = (client.Login, client.Service);
        return client;
    }

    /// <summary>Asks the cloud for its time and the configuration. Nothing waits for the answers.</summary>
    public void Greet()
    {
        _ = Guests.GetServerStatusAsync((long)EpochTimeUtil.EpochTimeSpanUtc.TotalMilliseconds);
        new ConfigDataSetController(ConfigData).PopulateConfigs();
    }
}
