namespace Corvane.DeviceProtocol;

/// <summary>The Bluetooth link of <see cref="IDiveComputerConnector"/>, which carries messages as they are. All its events come on the main thread.</summary>
public interface IBluetoothConnection
{
    event Action? DeviceConnected;

    /// <summary>Comes once for each link, whoever ended it.</summary>
    event Action? DeviceDisconnected;

    event Action<DeviceDiscoveredEvent>? DeviceDiscovered;
    event Action<byte[]>? DataReceived;
    event Action<LinkStatusInfoEventArgs>? LinkStatusInfo;
    event Action<LinkStatusErrorEventArgs>? LinkStatusError;
    event Action? OnBluetoothFailedInitialization;

    ConnectionState BluetoothState { get; }

    /// <summary>Of the device that was connected last, or is being connected.</summary>
    string FoundDeviceAddress { get; }

    void ConnectTo(string address);

    /// <summary>Connects the dive computer that is known, or else looks for some.</summary>
    void Initialize(DiveComputer? dc);

    /// <summary>Ends a search, too.</summary>
    void Disconnect(Action? onSuccess = null);

    void Send(byte[] bytes);

    /// <summary>Chooses between speed and the life of the device's battery.</summary>
    void ChangeBTLEPriority(LEPriority priority);

    /// <summary>Whether the Bluetooth of the system tells more than usual.</summary>
    void EnableLogging(bool enable);
}

public enum ConnectionState
{
    Discovering,
    Connecting,
    ConnectedLE,
    ConnectedClassic,
}

public enum LEPriority
{
    BALANCED,
    HIGH_POWERED,
    LOW_POWERED,
}
