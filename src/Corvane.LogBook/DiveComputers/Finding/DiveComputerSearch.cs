using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>
/// The dive computers in reach that the log book doesn't know yet, with their live signal. While the diver looks at them,
/// the search goes on.
/// </summary>
/// <remarks>For the main thread.</remarks>
public sealed class DiveComputerSearch
{
    /// <summary>After so many searches in a row that ended at once, the next would too.</summary>
    private const int ShortSearchesInARow = 3;

    private static readonly TimeSpan ShortestSearch = TimeSpan.FromSeconds(5);

    /// <summary>After so long with nothing in reach, something is wrong.</summary>
    private static readonly TimeSpan TimeToFind = TimeSpan.FromSeconds(10);

    private const int FaintestSignal = -299;

    private readonly BluetoothPersistentDeviceDiscover _discovered;
    private readonly DeviceConnectionController _connections;
    private readonly Func<IReadOnlyCollection<string>> _getExistingDeviceIds;
    private List<DiscoveredDeviceModel> _rows = [];
    private DateTimeOffset _started;
    private int _shortSearches;
    private DateTimeOffset _lookingSince;

    /// <param name="discovered">Through which it searches.</param>
    /// <param name="connections">Connects what the diver chooses.</param>
    /// <param name="getExistingDeviceIds">The ids of the dive computers that are known already.</param>
    public DiveComputerSearch(
        BluetoothPersistentDeviceDiscover discovered, DeviceConnectionController connections, Func<IReadOnlyCollection<string>> getExistingDeviceIds)
    {
        (_discovered, _connections, _getExistingDeviceIds) = (discovered, connections, getExistingDeviceIds);
        discovered.OnDeviceDiscovered += (_, _) => Reload();
        discovered.OnDeviceRemoved += (_, _) => Reload();
        discovered.OnDeviceUpdated += (_, device) => Update(device);
        discovered.OnScanFinished += (_, _) => GoOn();
    }

    public event Action? Changed;

    /// <summary>The list of found dive computers is on screen.</summary>
    public bool IsWatched { get; private set; }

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

    /// <summary>For a while, no Bluetooth device at all has been heard: the diver needs a tip.</summary>
    public bool FindsNothing => IsWatched && MachinePorts.Clock.GetUtcNow() - _lookingSince >= TimeToFind && !_discovered.DiscoveredDeviceList.Exists(IsHeard);

    /// <summary>For a diver who begins to look, or tries once more.</summary>
    public Task Start()
    {
        _lookingSince = MachinePorts.Clock.GetUtcNow();
        _ = ShowTip();
        return Search();
    }

    private async Task Search()
    {
        IsWatched = true;
        Refusal = null;
        Reload();
        if (!BluetoothPermissionPlatformRequest.RequestBluetoothService() || !BluetoothPermissionPlatformRequest.RequestPermissions()) return;
        if (_discovered.IsScanning) await _discovered.StopScan();
        if (!IsWatched) return;
        _started = MachinePorts.Clock.GetUtcNow();
        var result = await _discovered.StartBackgroundScan(ScanTypes.Divers);
        if (!IsWatched) return;
        Refusal = result.Success ? null : result;
        Changed.Raise();
    }

    public async Task Stop()
    {
        if (!IsWatched) return;
        IsWatched = false;
        await _discovered.StopScan();
    }

    /// <summary>The diver sees that the connection comes about, may cancel it, and hears why it failed. None when there is none.</summary>
    public async Task<ConnectedDiveComputer?> Connect(DiscoveredDeviceModel device)
    {
        if (_connections.IsDiverWaiting) return null;
        var attempt = new TaskCompletionSource<ConnectToDiveComputerResult>();
        _connections.Connect(device.DeviceId, device.Name, device.ConnectionType, attempt.SetResult, attempt.SetResult);
        // The diver has been told why already.
        if (attempt.Task is { IsCompleted: true, Result.Exception: OperationCanceledException }) return null;
        await DiveComputerDialogues.ShowConnectingDialogueFromWizard(device.Name, attempt.Task, _connections.CancelConnection);
        var result = await attempt.Task;
        if (result.Success) return _connections.ConnectedDevices.FirstOrDefault(computer => computer.Device == result.ConnectedDevice);
        if (IsWatched) _ = Start();
        await TellWhy(result, device);
        return null;
    }

    /// <summary>The system also lists what it only remembers.</summary>
    private static bool IsHeard(DiscoveredDevice device) => device is { Bonded: false, SignalStrength: not 0 and >= FaintestSignal };

    /// <summary>Of some models the cause helps support more than the code.</summary>
    private static Task TellWhy(ConnectToDiveComputerResult result, DiscoveredDeviceModel device)
        => result.Exception is { } ex and not OperationCanceledException && (device.Name is "Varrow" or "Quillet 2" || device.ConnectionType == ConnectionKinds.DualMode)
            ? DiveComputerDialogues.ShowErrorDialogueWithCodeMessageTroubleShootDismissAction(result.ErrorCode, result.ErrorMessage, ex.Message)
            : ResponseHandler.GetErrorPopup(result)?.Invoke() ?? Task.CompletedTask;

    /// <summary>A connector that has ended is there again when it is asked to search.</summary>
    private void GoOn()
    {
        if (!IsWatched || Refusal is not null) return;
        _shortSearches = MachinePorts.Clock.GetUtcNow() - _started < ShortestSearch ? _shortSearches + 1 : 0;
        if (_shortSearches < ShortSearchesInARow)
        {
            _ = Search();
            return;
        }

        _shortSearches = 0;
        Refusal = new ScanForDevicesResult { ErrorCode = LinkStatusCode.SCAN_ERROR, ErrorMessage = LocalizeHelper.Get("dc_bt/search_ended") };
        Changed.Raise();
    }

    /// <summary>Dive computers come first. What is listed already keeps its place, whatever comes or goes: the diver may be about to click.</summary>
    private void Reload()
    {
        var places = _rows.Index().ToDictionary(row => row.Item.DeviceId, row => row.Index);
        _rows =
        [
            .. ChooseFrom(_discovered.DiscoveredDeviceList)
                .OrderBy(row => BluetoothPersistentDeviceDiscover.IsDiveComputer(row.Name) ? 0 : 1)
                .ThenBy(row => places.GetValueOrDefault(row.DeviceId, int.MaxValue)),
        ];
        Changed.Raise();
    }

    /// <summary>Only the one line changes: the diver may be about to click. A device may tell its name late.</summary>
    private void Update(DiscoveredDevice device)
    {
        var index = _rows.FindIndex(row => row.DeviceId == device.Id);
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
            .. ConnectionUtil.FilterForConnectableDevices(named, _getExistingDeviceIds())
                // Two of a model differ by their ids only.
                .Select(device => new DiscoveredDeviceModel(device.Id, device.Name ?? "", device.Id, device.Name ?? "", device.ConnectionKind, device.SignalStrength)),
        ];
    }

    private async Task ShowTip()
    {
        await Task.Delay(TimeToFind, MachinePorts.Clock);
        Changed.Raise();
    }
}
