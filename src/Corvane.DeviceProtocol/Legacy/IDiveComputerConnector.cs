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

    /// <summary>Those of the last device list.</summary>
    IReadOnlyList<LoopbusDeviceVO> DeviceList { get; }

    /// <summary>Whoever calls this waits for the end of the command before.</summary>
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
