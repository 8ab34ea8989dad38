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

    /// <summary>This machine's Bluetooth is off or missing, or nothing can speak with it: the dive computer has no part in that.</summary>
    public bool HasNoBluetooth => ErrorCode is BLUETOOTH_NOT_ENABLED or LinkStatusCode.NO_BLUETOOTH_RADIO or LinkStatusCode.CONNECTOR_UNABLE_TO_LAUNCH;

    public int ConnectionProtocol { get; set; }
    public ConnectedOneTimeDevice? ConnectedDevice { get; set; }
}
