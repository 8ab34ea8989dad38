namespace Corvane.DeviceProtocol;

/// <summary>The connector that speaks with an older dive computer itself, over a Bluetooth link, where <see cref="IDiveComputerConnector"/> may also be a program.</summary>
public sealed class MobileConnector : ITransferStateMachine
{
    private readonly IDiveComputerTransport _transport;
    private readonly IBluetoothConnection _connection;

    /// <param name="transport">That of the connection.</param>
    public MobileConnector(IDiveComputerTransport transport, IBluetoothConnection connection)
    {
        (_transport, _connection) = (transport, connection);

        transport.CommandComplete += end => CommandComplete.Raise(end);
        transport.LinkStatusInfo += status => Info.Raise(status);
        transport.LinkStatusError += status => Error.Raise(status);
        transport.TransferProgress += progress => TransferProgress.Raise(progress);
        transport.OnBuildingManifest += () => OnBuildingManifest.Raise();
        transport.OnDiveLogsDownloadComplete += () => OnDiveLogsDownloadComplete.Raise();
        transport.OnDiveLogDownloadComplete += log => OnDiveLogDownloadComplete.Raise(log);
        transport.DeviceListReceived += device => OnDeviceListReceived.Raise(device);
        transport.OnFirmwareUploadComplete += () => OnFirmwareUploadComplete.Raise();

        connection.DeviceConnected += () => DeviceConnected.Raise();
        connection.DeviceDisconnected += End;
        connection.DeviceDiscovered += device => DeviceDiscovered.Raise(device);
        connection.LinkStatusInfo += status => Info.Raise(status);
        connection.LinkStatusError += status => Error.Raise(status);
        connection.OnBluetoothFailedInitialization += () => OnBluetoothFailedInitialization.Raise();
    }

    public event Action<CommandCompleteEventArgs>? CommandComplete;
    public event Action<LinkStatusInfoEventArgs>? Info;
    public event Action<LinkStatusErrorEventArgs>? Error;
    public event Action<LegacyTransferProgress>? TransferProgress;
    public event Action<DeviceDiscoveredEvent>? DeviceDiscovered;
    public event Action? DeviceConnected;
    public event Action? DeviceDisconnected;
    public event Action? OnBluetoothFailedInitialization;
    public event Action? OnBuildingManifest;
    public event Action? OnDiveLogsDownloadComplete;
    public event Action<DiveLogDownloadedEventArgs>? OnDiveLogDownloadComplete;
    public event Action<DiveComputer>? OnDeviceListReceived;
    public event Action? OnFirmwareUploadComplete;

    /// <summary>Never raised: whoever chose the device knows that it is being connected.</summary>
    public event Action? DeviceConnecting
    {
        add { }
        remove { }
    }

    public IReadOnlyList<LoopbusDeviceVO> DeviceList => _transport.GetDeviceList;

    public ConnectorTransferState State
    {
        get => _transport.TransportStateState;
        set => _transport.TransportStateState = value;
    }

    /// <summary>Finds dive computers; which one is connected is up to the diver.</summary>
    public void ScanAndConnect() => _connection.Initialize(null);

    public void ConnectTo(string deviceId, CONNECTION_PROTOCOL protocol) => _connection.ConnectTo(deviceId);

    public void Disconnect() => _connection.Disconnect();

    public void SendCommand(ConnectorCommand command) => _transport.SendCommand(command);

    public void QueueCommand(ConnectorCommand command) => _transport.CommandQueueCommands.Add(command);

    public void BeginUploadCommandQueue() => _transport.BeginUploadCommandQueue();

    /// <summary>Tells of the end only after the last answer, as some dive computers hang up right behind it.</summary>
    private async void End()
    {
        await _transport.Settle();
        DeviceDisconnected.Raise();
    }
}
