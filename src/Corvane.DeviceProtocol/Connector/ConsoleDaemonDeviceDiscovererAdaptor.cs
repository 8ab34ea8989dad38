/*
 * Passes discovery requests to the connector daemon as commands, and its findings back as events.
 * The requests are logged and answered by typed results within a time-out, while the devices that
 * a scan finds arrive separately through the daemon's events, which the constructor forwards.
 * Handlers should be attached before ScanForDevicesAsync is called, as an event without a handler
 * is dropped.
 */
namespace Corvane.DeviceProtocol;

/// <summary>Finds dive computers through the connector program.</summary>
public sealed class ConsoleDaemonDeviceDiscovererAdaptor : IDeviceDiscoverer
{
    private const int STANDARD_TIMEOUT_MS = 2000;

    /// <summary>A connector needs a moment to stop.</summary>
    private static readonly TimeSpan TimeToStop = TimeSpan.FromMilliseconds(500);

    private readonly BTDesktopDaemon _daemon;
    private readonly Action<string> _logAction;

    public ConsoleDaemonDeviceDiscovererAdaptor(BTDesktopDaemon daemon, Action<string> logAction)
    {
        (_daemon, _logAction) = (daemon, logAction);
        // The daemon's sender is passed on unchanged, so handlers don't see this adaptor as the
        // sender. The event is looked up at each call, so handlers added after construction are
        // heard too.
        daemon.OnDeviceDiscovered += (sender, device) => OnDeviceDiscovered?.Invoke(sender, device);
        daemon.OnDeviceRemoved += (sender, device) => OnDeviceRemoved?.Invoke(sender, device);
        daemon.OnDeviceUpdated += (sender, device) => OnDeviceUpdated?.Invoke(sender, device);
        daemon.OnScanFinished += (sender, end) => OnScanFinished?.Invoke(sender, end);
    }

    public event EventHandler<DiscoveredDevice>? OnDeviceDiscovered;
    public event EventHandler<DiscoveredDevice>? OnDeviceRemoved;
    public event EventHandler<DiscoveredDevice>? OnDeviceUpdated;
    public event EventHandler<ScanFinishedEventArgs>? OnScanFinished;

    public Task<RequestAvailableScanTypesResult> GetAvailableScanTypesAsync()
    {
        _logAction("GetAvailableScanTypesAsync()");
        return _daemon.Ask<RequestAvailableScanTypesResult>(new Command { CommandName = Command.AVAILABLE_SCANTYPES }, STANDARD_TIMEOUT_MS);
    }

    public Task<ScanForDevicesResult> ScanForDevicesAsync(int preferredScanType)
    {
        _logAction($"ScanForDevicesAsync({preferredScanType})");
        return _daemon.Ask<ScanForDevicesResult>(new ScanCommand { CommandName = Command.SCAN, ConnectionKind = preferredScanType }, STANDARD_TIMEOUT_MS);
    }

    public async Task<StopScanForDevicesResult> StopScanForDevicesAsync()
    {
        _logAction("StopScanForDevicesAsync()");
        // The receipt ties the later wait to this command. The wait starts only after the pause,
        // so a silent connector is noticed after about 500 + 2000 = 2500 ms.
        var receipt = _daemon.SendCommand(new Command { CommandName = Command.STOPSCAN });
        await MachinePorts.MainLoop.Delay(TimeToStop);
        return await _daemon.ExpectResponse<StopScanForDevicesResult>(STANDARD_TIMEOUT_MS, receipt);
    }

    /// <summary>
    /// Reached only through this class's own type. Through IDeviceDiscoverer the explicit member
    /// below runs instead, and throws at the call itself, before there is a task to await.
    /// </summary>
    public Task<GetBondedDevicesResult> GetBondedDevicesAsync()
    {
        _logAction("GetBondedDevicesAsync()");
        return _daemon.Ask<GetBondedDevicesResult>(new Command { CommandName = Command.BONDED_DEVICES }, STANDARD_TIMEOUT_MS);
    }

    /// <summary>Not supported: the connector lists only devices in reach.</summary>
    Task<List<DiscoveredDevice>> IDeviceDiscoverer.GetBondedDevicesAsync() => throw new NotImplementedException();
}
