namespace Corvane.DeviceProtocol;

/// <summary>The Bluetooth link to an older dive computer, held by the connector program that the newer ones are reached through, too.</summary>
/// <remarks>For the main thread.</remarks>
public sealed class DaemonBluetoothConnection : IBluetoothConnection
{
    private const int ReadTimeout = 1000;

    /// <summary>A search that ends sooner isn't begun again: the next one would end as soon.</summary>
    private static readonly TimeSpan ShortestSearch = TimeSpan.FromSeconds(5);

    private readonly BTDesktopDaemon _daemon;
    private readonly ConsoleDaemonDeviceDiscovererAdaptor _search;

    /// <summary>One of <see cref="ConnectionKinds"/> for each address that was found.</summary>
    private readonly Dictionary<string, int> _kinds = [];

    private ConsoleDaemonDiveComputerDataLinkAdaptor? _link;
    private Task _receiving = Task.CompletedTask;

    /// <summary>Number of the present attempt; whatever was begun under another one has been given up.</summary>
    private int _attempt;

    private bool _isSearching;
    private DateTimeOffset _searchingSince;

    public DaemonBluetoothConnection(BTDesktopDaemon daemon, Action<string> logAction)
    {
        _daemon = daemon;
        _search = new(daemon, logAction);
        _search.OnDeviceDiscovered += Find;
        _search.OnDeviceUpdated += Find;
        _search.OnScanFinished += (_, _) => GoOn();
    }

    public event Action? DeviceConnected;
    public event Action? DeviceDisconnected;
    public event Action<DeviceDiscoveredEvent>? DeviceDiscovered;
    public event Action<byte[]>? DataReceived;
    public event Action<LinkStatusInfoEventArgs>? LinkStatusInfo;
    public event Action<LinkStatusErrorEventArgs>? LinkStatusError;
    public event Action? OnBluetoothFailedInitialization;

    public ConnectionState BluetoothState { get; private set; }

    public string FoundDeviceAddress { get; private set; } = "";

    public void Initialize(DiveComputer? dc)
    {
        if (dc is null)
        {
            _ = Search();
            return;
        }

        _kinds[dc.BluetoothID] = dc.BluetoothProtocol.Equals(DiveComputer.CLASSIC_PROTOCOL_NAME, StringComparison.OrdinalIgnoreCase) ? ConnectionKinds.Classic : ConnectionKinds.LowEnergy;
        ConnectTo(dc.BluetoothID);
    }

    public void ConnectTo(string address) => _ = Connect(address);

    public async void Disconnect(Action? onSuccess = null)
    {
        await LetGo();
        onSuccess?.Invoke();
    }

    public void Send(byte[] bytes)
    {
        if (_link is { } link) _ = SendOver(link, bytes);
    }

    /// <summary>Does nothing: the system chooses the priority.</summary>
    public void ChangeBTLEPriority(LEPriority priority)
    {
    }

    /// <summary>Does nothing: the connector logs as much as support has asked for.</summary>
    public void EnableLogging(bool enable)
    {
    }

    private async Task Search()
    {
        if (!await LetGo()) return;
        var attempt = _attempt;
        (BluetoothState, FoundDeviceAddress) = (ConnectionState.Discovering, "");
        LinkStatusInfo.Raise(new(LinkStatusCode.SCANNING, "Scanning for dive computer..."));
        (_isSearching, _searchingSince) = (true, MachinePorts.Clock.GetUtcNow());
        var result = await _search.ScanForDevicesAsync(ScanTypes.Divers);
        if (attempt != _attempt || result.Success) return;
        _isSearching = false;
        if (result.ErrorCode is LinkStatusCode.NO_BLUETOOTH_RADIO or ConnectDeviceResult.BLUETOOTH_NOT_ENABLED) OnBluetoothFailedInitialization.Raise();
        else LinkStatusError.Raise(new(result.ErrorCode, result.ErrorMessage ?? ""));
    }

    /// <summary>Searches again when a search has ended. That restarts a connector that has gone, or tells that Bluetooth is off.</summary>
    private void GoOn()
    {
        if (!_isSearching) return;
        _isSearching = false;
        if (MachinePorts.Clock.GetUtcNow() - _searchingSince >= ShortestSearch) _ = Search();
        else LinkStatusError.Raise(new(LinkStatusCode.SCAN_ERROR, LocalizeHelper.Get("dc_bt/search_ended")));
    }

    private void Find(object? sender, DiscoveredDevice device)
    {
        if (!_isSearching || string.IsNullOrEmpty(device.Name)) return;
        _kinds[device.Id] = device.ConnectionKind;
        DeviceDiscovered.Raise(new(device.Id, device.Name, device.ServiceUUID ?? ""));
    }

    private async Task Connect(string address)
    {
        if (!await LetGo()) return;
        var attempt = _attempt;
        (BluetoothState, FoundDeviceAddress) = (ConnectionState.Connecting, address);
        LinkStatusInfo.Raise(new(LinkStatusCode.FOUND_DEVICE, "Scan found dive computer."));
        var connection = await _daemon.Connect(address, _kinds.GetValueOrDefault(address, ConnectionKinds.LowEnergy));
        if (attempt != _attempt) return;
        if (!connection.Success)
        {
            LinkStatusError.Raise(new(connection.ErrorCode, connection.ErrorMessage ?? ""));
        }
        else if (connection.ConnectionProtocol == ConnectionProtocols.DCCP2)
        {
            _daemon.DropLink(address);
            LinkStatusError.Raise(new(LinkStatusCode.CONNECT_ERROR_NO_SERVICE, "No service found"));
        }
        else
        {
            Begin(new(address, connection.ConnectionKind, connection.ConnectionProtocol, _daemon));
        }
    }

    private void Begin(ConsoleDaemonDiveComputerDataLinkAdaptor link)
    {
        _link = link;
        link.OnDeviceDisconnected += (_, _) => _ = EndAfter(_receiving, link);
        link.OnBlockReady += (_, _) => EventProcessor.instance.QueueEvent(() => _receiving = ReceiveAfter(_receiving, link));
        BluetoothState = link.ConnectionKind == ConnectionKinds.Classic ? ConnectionState.ConnectedClassic : ConnectionState.ConnectedLE;
        LinkStatusInfo.Raise(new(LinkStatusCode.CONNECTED_LOOPBUS, "Loopbus connection to dive computer."));
        DeviceConnected.Raise();
        // Nobody has listened to the link yet.
        if (link.HasEnded) End(link);
    }

    /// <summary>Ends the link once all has been received, as some dive computers hang up right behind their last answer.</summary>
    private async Task EndAfter(Task receiving, ConsoleDaemonDiveComputerDataLinkAdaptor link)
    {
        await receiving;
        End(link);
    }

    private void End(ConsoleDaemonDiveComputerDataLinkAdaptor link)
    {
        if (_link != link) return;
        _link = null;
        DeviceDisconnected.Raise();
    }

    /// <summary>Ends whatever goes on. Answers whether nothing else was begun meanwhile.</summary>
    private async Task<bool> LetGo()
    {
        var attempt = ++_attempt;
        if (_isSearching)
        {
            _isSearching = false;
            await _search.StopScanForDevicesAsync();
        }
        else if (_link is { } link)
        {
            await link.Disconnect();
            End(link);
        }
        else if (BluetoothState == ConnectionState.Connecting)
        {
            _daemon.DropLink(FoundDeviceAddress);
        }

        return attempt == _attempt;
    }

    private async Task ReceiveAfter(Task former, ConsoleDaemonDiveComputerDataLinkAdaptor link)
    {
        await former;
        var packet = await link.ReadFrameAsync(ReadTimeout);
        if (packet is { Success: true, Data: { } bytes } && _link == link) DataReceived.Raise(bytes);
    }

    private static async Task SendOver(ConsoleDaemonDiveComputerDataLinkAdaptor link, byte[] bytes)
    {
        var sent = await link.SendAsync(bytes);
        if (!sent.Success) LogManager.Trace($"The dive computer was not reached: [{sent.ErrorCode}] {sent.ErrorMessage}", LogManager.LOGLEVEL.DEBUG);
    }
}
