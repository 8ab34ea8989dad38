namespace Corvane.DeviceProtocol;

/// <summary>The way to one older dive computer. All its events come on the main thread.</summary>
public interface IDiveComputerConnector
{
    event Action<CommandCompleteEventArgs>? CommandComplete;
    event Action<LinkStatusInfoEventArgs>? Info;
    event Action<LinkStatusErrorEventArgs>? Error;
    event Action<LegacyTransferProgress>? TransferProgress;
    event Action<DeviceDiscoveredEvent>? DeviceDiscovered;
    event Action? DeviceConnecting;
    event Action? DeviceConnected;

    /// <summary>Comes once for each link, whoever ended it.</summary>
    event Action? DeviceDisconnected;

    event Action? OnBluetoothFailedInitialization;

    /// <summary>The devices that the last device list has found on the bus.</summary>
    IReadOnlyList<LoopbusDeviceVO> DeviceList { get; }

    /// <summary>To be called only when the command before has ended.</summary>
    void SendCommand(ConnectorCommand command);

    /// <summary>Ends a search, too.</summary>
    void Disconnect();

    void ScanAndConnect();

    void ConnectTo(string deviceId, CONNECTION_PROTOCOL protocol);
}

public enum CONNECTION_PROTOCOL
{
    DONT_CARE,
    BLUETOOTH_CLASSIC,
    BLUETOOTH_LOW_ENERGY,
    IRDA,
}
