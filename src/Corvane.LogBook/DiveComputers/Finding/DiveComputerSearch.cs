using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>
/// The dive computers from which a diver chooses: those on the line, then those in reach, with their live signal. While
/// the diver looks at them, the search goes on.
/// </summary>
/// <remarks>For the main thread.</remarks>
public sealed class DiveComputerSearch
{
    /// <summary>A search that ends sooner than this would end again.</summary>
    private static readonly TimeSpan ShortestSearch = TimeSpan.FromSeconds(5);

    private readonly BluetoothPersistentDeviceDiscover _discovered;
    private readonly DeviceConnectionController _connections;
    private List<DiscoveredDeviceModel> _rows = [];
    private DateTimeOffset _started;
    private bool _isWatched;

    public DiveComputerSearch(BluetoothPersistentDeviceDiscover discovered, DeviceConnectionController connections)
    {
        (_discovered, _connections) = (discovered, connections);
        discovered.OnDeviceDiscovered += (_, _) => Reload();
        discovered.OnDeviceRemoved += (_, _) => Reload();
        discovered.OnDeviceUpdated += (_, device) => Update(device);
        discovered.OnScanFinished += (_, _) => GoOn();
        connections.onConnected += _ => Reload();
        connections.onDisconnected += (_, _) => Reload();
    }

    public event Action? Changed;

    public IReadOnlyList<DiscoveredDeviceModel> Rows => _rows;

    /// <summary>Not only dive computers, but all devices that have a name.</summary>
    public bool ShowsOtherDevices
    {
        get;
        set
        {
            field = value;
            Reload();
        }
    }

    /// <summary>Why there is no search; none while there is one.</summary>
    public ScanForDevicesResult? Refusal { get; private set; }

    public async Task Start()
    {
        _isWatched = true;
        Refusal = null;
        Reload();
        if (!BluetoothPermissionPlatformRequest.RequestBluetoothService() || !BluetoothPermissionPlatformRequest.RequestPermissions()) return;
        if (_discovered.IsScanning) await _discovered.StopScan();
        if (!_isWatched) return;
        _started = MachinePorts.Clock.GetUtcNow();
        var result = await _discovered.StartBackgroundScan(BluetoothPersistentDeviceDiscover.DiversScan);
        if (!_isWatched) return;
        Refusal = result.Success ? null : result;
        Changed.Raise();
    }

    public async Task Stop()
    {
        if (!_isWatched) return;
        _isWatched = false;
        await _discovered.StopScan();
    }

    /// <summary>The diver sees that the connection comes about, may cancel it, and hears why it failed. None when there is none.</summary>
    public async Task<ConnectedDiveComputer?> Connect(DiscoveredDeviceModel device)
    {
        if (_connections.IsAttemptingConnection) return null;
        var attempt = new TaskCompletionSource<ConnectToDiveComputerResult>();
        _connections.Connect(device.DeviceId, device.Name, device.ConnectionType, attempt.SetResult, attempt.SetResult);
        if (!_connections.IsAttemptingConnection && !attempt.Task.IsCompleted) return null;
        await DiveComputerDialogues.ShowConnectingDialogueFromWizard(device.Name, attempt.Task, _connections.CancelConnection);
        var result = await attempt.Task;
        if (result.Success) return _connections.ConnectedDevices.FirstOrDefault(computer => computer.Device == result.ConnectedDevice);
        if (_isWatched) _ = Start();
        await TellWhy(result, device);
        return null;
    }

    /// <summary>Of some models the cause helps support more than the code.</summary>
    private static Task TellWhy(ConnectToDiveComputerResult result, DiscoveredDeviceModel device)
        => result.Exception is { } ex and not OperationCanceledException && (device.Name is "Varrow" or "Quillet 2" || device.ConnectionType == ConnectionKinds.DualMode)
            ? DiveComputerDialogues.ShowErrorDialogueWithCodeMessageTroubleShootDismissAction(result.ErrorCode, result.ErrorMessage, ex.Message)
            : ResponseHandler.GetErrorPopup(result)?.Invoke() ?? Task.CompletedTask;

    /// <summary>What searches may have ended, and is there again when it is asked to.</summary>
    private void GoOn()
    {
        if (!_isWatched) return;
        if (MachinePorts.Clock.GetUtcNow() - _started >= ShortestSearch)
        {
            _ = Start();
            return;
        }

        Refusal = new ScanForDevicesResult { ErrorCode = LinkStatusCode.SCAN_ERROR, ErrorMessage = LocalizeHelper.Get("dc_bt/search_ended") };
        Changed.Raise();
    }

    private void Reload()
    {
        var connected = _connections.ConnectedDevices.Select(computer => computer.Device).ToList();
        _rows =
        [
            .. connected.Select(device => new DiscoveredDeviceModel(device.DeviceId, device.BroadcastName ?? "", device.ConnectionType, 0, IsConnected: true)),
            .. ChooseFrom(_discovered.DiscoveredDeviceList).ExceptBy(connected.Select(device => device.DeviceId), row => row.DeviceId),
        ];
        Changed.Raise();
    }

    /// <summary>Only the one line changes: the diver may be about to click. A device may tell its name late.</summary>
    private void Update(DiscoveredDevice device)
    {
        var index = _rows.FindIndex(row => row.DeviceId == device.Id);
        if (index >= 0 && _rows[index].IsConnected) return;
        var row = ChooseFrom([device]).SingleOrDefault();
        if (row is not null && index >= 0)
        {
            _rows[index] = row;
            Changed.Raise();
        }
        else if (row is not null || index >= 0)
        {
            Reload();
        }
    }

    private List<DiscoveredDeviceModel> ChooseFrom(List<DiscoveredDevice> devices)
    {
        var named = BluetoothPersistentDeviceDiscover.ProcessCorvaneDevicesList(devices, ShowsOtherDevices ? 0 : 1);
        return
        [
            .. ConnectionUtil.FilterForConnectableDevices(named)
                .Select(device => new DiscoveredDeviceModel(device.Id, device.Name ?? "", device.ConnectionKind, device.SignalStrength, IsConnected: false)),
        ];
    }
}
