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

    /// <summary>More than a diver will read. On a ferry there may be hundreds of telephones in reach.</summary>
    private const int MostRows = 50;

    /// <summary>A list that followed each of them would leave the window no time.</summary>
    private static readonly TimeSpan BetweenChanges = TimeSpan.FromMilliseconds(250);

    private readonly BluetoothPersistentDeviceDiscover _discovered;
    private readonly DeviceConnectionController _connections;
    private readonly Func<IReadOnlyCollection<string>> _getExistingDeviceIds;
    private IReadOnlyList<DiscoveredDeviceModel> _rows = [];
    private DateTimeOffset _started;
    private int _shortSearches;
    private DateTimeOffset _lookingSince;
    private bool _isChanging;

    /// <param name="discovered">Through which it searches.</param>
    /// <param name="connections">Connects what the diver chooses.</param>
    /// <param name="getExistingDeviceIds">The ids of the dive computers that are known already.</param>
    public DiveComputerSearch(
        BluetoothPersistentDeviceDiscover discovered, DeviceConnectionController connections, Func<IReadOnlyCollection<string>> getExistingDeviceIds)
    {
        (_discovered, _connections, _getExistingDeviceIds) = (discovered, connections, getExistingDeviceIds);
        discovered.OnDeviceDiscovered += (_, _) => _ = Follow();
        discovered.OnDeviceRemoved += (_, _) => _ = Follow();
        discovered.OnDeviceUpdated += (_, _) => _ = Follow();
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

    /// <summary>Whatever changes within a moment is shown together.</summary>
    private async Task Follow()
    {
        if (_isChanging) return;
        _isChanging = true;
        await MachinePorts.MainLoop.Delay(BetweenChanges);
        _isChanging = false;
        Reload();
    }

    /// <summary>
    /// Dive computers come first, then the strongest. What is listed already keeps its place, whatever comes or goes: the diver may
    /// be about to click. Only where there are too many it gives way to a stronger one.
    /// </summary>
    private void Reload()
    {
        DiscoveredDeviceModel[] strongest =
        [
            .. FindOffered().OrderBy(GetRank).ThenByDescending(row => row.SignalStrength == 0 ? int.MinValue : row.SignalStrength).Take(MostRows),
        ];
        var listed = strongest.IntersectBy(_rows.Select(row => row.DeviceId), row => row.DeviceId).ToDictionary(row => row.DeviceId);
        var others = new Queue<DiscoveredDeviceModel>(strongest.Where(row => !listed.ContainsKey(row.DeviceId)));
        List<DiscoveredDeviceModel> rows = [];
        foreach (var former in _rows)
        {
            if (listed.TryGetValue(former.DeviceId, out var row) || others.TryDequeue(out row)) rows.Add(row);
        }

        _rows = [.. rows.Concat(others).OrderBy(GetRank)];
        Changed.Raise();
    }

    private static int GetRank(DiscoveredDeviceModel row) => BluetoothPersistentDeviceDiscover.IsDiveComputer(row.Name) ? 0 : 1;

    private IEnumerable<DiscoveredDeviceModel> FindOffered()
    {
        var named = BluetoothPersistentDeviceDiscover.ProcessCorvaneDevicesList(_discovered.DiscoveredDeviceList, ShowsOtherDevices ? 0 : 1);
        // Two of a model differ by their ids only.
        return ConnectionUtil.FilterForConnectableDevices(named, _getExistingDeviceIds())
            .Select(device => new DiscoveredDeviceModel(device.Id, device.Name ?? "", device.Id, device.Name ?? "", device.ConnectionKind, device.SignalStrength));
    }

    private async Task ShowTip()
    {
        await Task.Delay(TimeToFind, MachinePorts.Clock);
        Changed.Raise();
    }
}
