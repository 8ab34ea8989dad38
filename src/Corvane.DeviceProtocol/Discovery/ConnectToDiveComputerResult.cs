namespace Corvane.DeviceProtocol;

/// <summary>How an attempt to connect a dive computer ended. It worked when there is a <see cref="ConnectedDevice"/>.</summary>
public sealed class ConnectToDiveComputerResult : ConnectDeviceResult
{
    /// <summary>The id that was asked for.</summary>
    public string DeviceId { get; set; } = "";

    /// <summary>The dive computer has asked for a PIN, for which the diver has to be there.</summary>
    public bool NeedsPin { get; set; }

    /// <summary>The dive computer has forgotten its pairing, which is made anew only if the diver wants that.</summary>
    public bool HasForgotten { get; set; }

    public int ConnectionProtocol { get; set; }
    public ConnectedOneTimeDevice? ConnectedDevice { get; set; }
}
