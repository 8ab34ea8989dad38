namespace Corvane.DeviceProtocol;

/// <summary>How an attempt to connect a dive computer ended. It worked when there is a <see cref="ConnectedDevice"/>.</summary>
public sealed class ConnectToDiveComputerResult : ConnectDeviceResult
{
    /// <summary>The id that was asked for.</summary>
    public string DeviceId { get; set; } = "";

    /// <summary>The dive computer wants to be paired, for which the diver has to be there.</summary>
    public bool NeedsPin { get; set; }

    public int ConnectionProtocol { get; set; }
    public ConnectedOneTimeDevice? ConnectedDevice { get; set; }
}
