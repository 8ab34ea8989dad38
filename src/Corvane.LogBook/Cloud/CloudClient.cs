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
        Guests.OnServerStatus += status => RemoteDateObserver.UpdateClock(status.timeOffset);
    }

    public LambdAuthLogin Login { get; }

    public CloudServiceUnAuth Guests { get; }

    public CloudService Service { get; }

    /// <summary>None where the deployment names no cloud: the application then does without. Nothing waits for the network.</summary>
    public static CloudClient? Start(CloudDeployment deployment)
    {
        if (!deployment.HasCloud) return null;
        var client = new CloudClient(deployment);
        AccountCloud.Service = client.Service;
        _ = client.Guests.GetServerStatusAsync((long)EpochTimeUtil.EpochTimeSpanUtc.TotalMilliseconds);
        return client;
    }
}
