/*
 * Stands in for both the scanner and the connector, with the test in the place of the radio. Calls
 * through the interfaces are noted in Requests; the test raises the events through Find, Update,
 * Lose and FinishScan. ConnectToDevice hands out a task that stays open until Connect, Refuse or
 * DropLink ends it through Report. Links and attempts are kept in plain collections without a
 * lock.
 */
using Corvane.DeviceProtocol;

namespace Corvane.TestKit;

/// <summary>Bluetooth in which a test finds and connects dive computers by hand.</summary>
public sealed class PlayedBluetooth : IDeviceDiscoverer, IDeviceConnector
{
    /// <summary>
    /// By device ID. The value is null from ConnectToDevice on, until Connect puts the computer in.
    /// </summary>
    private readonly Dictionary<string, PlayedCommunicator?> _links = [];

    /// <summary>Attempts that wait for their end, in their order.</summary>
    private readonly List<(string DeviceId, TaskCompletionSource<ConnectToDiveComputerResult> End)> _attempts = [];

    public event EventHandler<DiscoveredDevice>? OnDeviceDiscovered;
    public event EventHandler<DiscoveredDevice>? OnDeviceRemoved;
    public event EventHandler<DiscoveredDevice>? OnDeviceUpdated;
    public event EventHandler<ScanFinishedEventArgs>? OnScanFinished;

    /// <summary>What was asked for: "scan 4", "stop", "connect ID", "drop ID".</summary>
    public List<string> Requests { get; } = [];

    /// <summary>
    /// Called anew for each scan, so a test can change the outcome between scans, or throw.
    /// </summary>
    public Func<ScanForDevicesResult> Scan { get; set; } = () => new ScanForDevicesResult { Success = true };

    /// <summary>What happens when a device is to be connected; nothing unless the test says so.</summary>
    public Action<string> OnConnect { get; set; } = _ => { };

    public void Find(DiscoveredDevice device) => OnDeviceDiscovered?.Invoke(this, device);

    public void Update(DiscoveredDevice device) => OnDeviceUpdated?.Invoke(this, device);

    public void Lose(DiscoveredDevice device) => OnDeviceRemoved?.Invoke(this, device);

    public void FinishScan() => OnScanFinished?.Invoke(this, new ScanFinishedEventArgs());

    public void Connect(string deviceId, PlayedCommunicator computer, string name = "Lorrin")
    {
        // The link is entered before the report, because code awaiting the attempt may run inside
        // Report and drop the link at once.
        _links[deviceId] = computer;
        Report(new ConnectToDiveComputerResult
        {
            Success = true,
            DeviceId = deviceId,
            ConnectedDevice = new ConnectedOneTimeDevice
            {
                DeviceId = deviceId,
                ConnectionType = ConnectionKinds.LowEnergy,
                BroadcastName = name,
                Communicator = computer.Communicator,
            },
        });
    }

    public void Refuse(string deviceId, int errorCode, string message = "No.")
        => Report(new ConnectToDiveComputerResult { DeviceId = deviceId, ErrorCode = errorCode, ErrorMessage = message });

    /// <summary>Ends the device's oldest attempt.</summary>
    public void Report(ConnectToDiveComputerResult result)
    {
        // The device must have an open attempt. Otherwise Find gives a default tuple, whose End is
        // null, and SetResult throws.
        var attempt = _attempts.Find(attempt => attempt.DeviceId == result.DeviceId);
        // The attempt goes before its task ends: the awaiting code may run within SetResult and
        // connect again, and must not meet the old attempt.
        _attempts.Remove(attempt);
        attempt.End.SetResult(result);
    }

    /// <summary>Ends the device's link, or the attempt to make one.</summary>
    public void DropLink(string deviceId)
    {
        Requests.Add("drop " + deviceId);
        // A device without an entry has nothing to end, though the request is noted. Because the
        // entry is removed here, a second drop does nothing more.
        if (!_links.Remove(deviceId, out var computer)) return;
        // Null means that no computer was connected, so the waiting attempt is refused; otherwise
        // the computer itself tells its listeners that it hung up.
        if (computer is null) Refuse(deviceId, 99);
        else computer.HangUp();
    }

    public Task<ConnectToDiveComputerResult> ConnectToDevice(string deviceId, int connectionType, string? broadcastName)
    {
        Requests.Add("connect " + deviceId);
        _links[deviceId] = null;
        var end = new TaskCompletionSource<ConnectToDiveComputerResult>();
        _attempts.Add((deviceId, end));
        // The attempt must be listed before this call, since the handler may call Connect or
        // Refuse straight away. The task returned below is then finished already.
        OnConnect(deviceId);
        return end.Task;
    }

    public Task<ScanForDevicesResult> ScanForDevicesAsync(int preferredScanType)
    {
        Requests.Add($"scan {preferredScanType}");
        return Task.FromResult(Scan());
    }

    public Task<StopScanForDevicesResult> StopScanForDevicesAsync()
    {
        Requests.Add("stop");
        return Task.FromResult(new StopScanForDevicesResult { Success = true });
    }

    public Task<RequestAvailableScanTypesResult> GetAvailableScanTypesAsync() => throw new NotSupportedException();

    public Task<List<DiscoveredDevice>> GetBondedDevicesAsync() => throw new NotSupportedException();

    public Task<QueryConnectionProtocolResult> GetAvailableConnectionProtocols(string deviceId, int connectionType) => throw new NotSupportedException();
}
