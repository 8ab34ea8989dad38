using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>
/// The Bluetooth devices in reach, for the whole application. A device stays listed until nothing was heard of it for
/// about 25 seconds: some systems tell of it only every ten, and may miss it once.
/// </summary>
/// <remarks>For the main thread, on which its events come too. The discoverer below may report from any thread.</remarks>
public sealed partial class BluetoothPersistentDeviceDiscover : IDeviceDiscoverer
{
    private const int TIMER_REMOVE_CHECK_FREQUENCY_MS = 5000;

    private static readonly TimeSpan DeviceLifetime = TimeSpan.FromSeconds(25);
    private static readonly TimeSpan LifetimeRemovedAcceleration = TimeSpan.FromSeconds(10);

    private readonly IDeviceDiscoverer _deviceDiscoverer;
    private readonly PendingTaskTimer _cleanTimer;
    private readonly DeviceSubscribers _deviceIdSubscribers = new();
    private readonly DeviceSubscribers _modelSubscribers = new();

    /// <summary>A scan that ends meanwhile ended because it was told to.</summary>
    private int _stopping;

    private TimeSpan _searchedBefore;
    private DateTimeOffset? _searchingSince;

    public BluetoothPersistentDeviceDiscover(IDeviceDiscoverer deviceDiscoverer)
    {
        _deviceDiscoverer = deviceDiscoverer;
        _cleanTimer = new PendingTaskTimer(TIMER_REMOVE_CHECK_FREQUENCY_MS, OnTimerAction);
        deviceDiscoverer.OnDeviceDiscovered += DeviceDiscovererAddOrUpdate;
        deviceDiscoverer.OnDeviceUpdated += DeviceDiscovererAddOrUpdate;
        deviceDiscoverer.OnDeviceRemoved += DeviceDiscovererOnDeviceRemoved;
        deviceDiscoverer.OnScanFinished += DeviceDiscovererOnScanFinished;
    }

    public event EventHandler<DiscoveredDevice>? OnDeviceDiscovered;
    public event EventHandler<DiscoveredDevice>? OnDeviceUpdated;
    public event EventHandler<DiscoveredDevice>? OnDeviceRemoved;
    public event EventHandler<ScanFinishedEventArgs>? OnScanFinished;

    /// <summary>Where the list tells what it does, when support asks for it.</summary>
    public Action<string> Logger { get; set; } = _ => { };

    /// <summary>When false, <see cref="StartBackgroundScan"/> does nothing.</summary>
    public bool IsBackgroundScanningEnabled { get; private set; } = true;

    public bool IsScanning { get; private set; }

    /// <summary>The running scan looks for known dive computers.</summary>
    public bool CurrentlyBackgroundScanning { get; private set; }

    /// <summary>How long it has searched since the application's start: a clock that stands still while it doesn't.</summary>
    public TimeSpan TimeSearched => _searchedBefore + (MachinePorts.Clock.GetUtcNow() - _searchingSince ?? TimeSpan.Zero);

    /// <summary>Hears of the devices that <see cref="SubscribeAutoConnectForDeviceId"/> names.</summary>
    public Action<DeviceAlertType, DiscoveredDevice> AutoConnectAction { get; private set; } = (_, _) => { };

    /// <summary>In the order in which they were first heard of.</summary>
    public DiscoveredDevice[] DiscoveredDeviceArray => [.. ObservableDiscoveredDevices.Select(item => item.DiscoveredDevice)];

    public List<DiscoveredDevice> DiscoveredDeviceList => [.. DiscoveredDeviceArray];

    internal List<DiscoveredDeviceItem> ObservableDiscoveredDevices { get; } = [];

    /// <summary>A scan that fails to start, in whatever way, is stopped again.</summary>
    public async Task<ScanForDevicesResult> StartBackgroundScan(int scanType)
    {
        if (!IsBackgroundScanningEnabled) return new ScanForDevicesResult { Success = true };
        CurrentlyBackgroundScanning = scanType == ScanTypes.Background;
        IsScanning = true;
        Logger("BTPersistentDeviceDiscoverer.StartBackgroundScan");
        _cleanTimer.Start();
        ScanForDevicesResult result;
        try
        {
            result = await _deviceDiscoverer.ScanForDevicesAsync(scanType);
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The scan for dive computers failed: {ex}", LogManager.LOGLEVEL.ERROR);
            result = new ScanForDevicesResult { ErrorCode = LinkStatusCode.SCAN_ERROR, ErrorMessage = ex.Message, Exception = ex };
        }

        // What hangs is the connector, and no dive computer.
        if (result.ErrorCode == DeviceResponseCodes.TIMED_OUT) (result.ErrorCode, result.ErrorMessage) = (LinkStatusCode.SCAN_ERROR, LocalizeHelper.Get("dc_bt/search_ended"));
        if (!result.Success) await StopScan();
        else if (IsScanning) _searchingSince ??= MachinePorts.Clock.GetUtcNow();
        return result;
    }

    /// <summary>The devices stay listed until the next sweep.</summary>
    public async Task StopScan()
    {
        IsScanning = false;
        Logger("BTPersistentDeviceDiscoverer.StopScan");
        await StopScanForDevicesAsync();
        Logger("BTPersistentDeviceDiscoverer.StopScan Finished");
    }

    public Task<RequestAvailableScanTypesResult> GetAvailableScanTypesAsync() => _deviceDiscoverer.GetAvailableScanTypesAsync();

    public Task<ScanForDevicesResult> ScanForDevicesAsync(int preferredScanType) => _deviceDiscoverer.ScanForDevicesAsync(preferredScanType);

    public async Task<StopScanForDevicesResult> StopScanForDevicesAsync()
    {
        CurrentlyBackgroundScanning = false;
        CountSearch();
        _stopping++;
        try
        {
            return await _deviceDiscoverer.StopScanForDevicesAsync();
        }
        finally
        {
            _stopping--;
        }
    }

    public Task<List<DiscoveredDevice>> GetBondedDevicesAsync() => _deviceDiscoverer.GetBondedDevicesAsync();

    public void EnableBackgroundScanning() => IsBackgroundScanningEnabled = true;

    public void DisableBackgroundScanning() => IsBackgroundScanningEnabled = false;

    public DiscoveredDevice? GetDevice(string deviceId) => Find(deviceId)?.DiscoveredDevice;

    public void RemoveDevice(string deviceId)
    {
        if (Find(deviceId) is { } item) Remove(item);
    }

    /// <summary>The same callback hears of the device once, however often it subscribes.</summary>
    public void SubscribeForDeviceId(string deviceId, Action<DeviceAlertType, DiscoveredDevice> callback)
    {
        if (!_deviceIdSubscribers.Contains(deviceId, callback)) _deviceIdSubscribers.Add(deviceId, callback);
    }

    public void UnsubscribeForOnDeviceId(string deviceId, Action<DeviceAlertType, DiscoveredDevice> callback)
        => _deviceIdSubscribers.Remove(deviceId, callback);

    public void SubscribeForModel(string model, Action<DeviceAlertType, DiscoveredDevice> callback) => _modelSubscribers.Add(model, callback);

    public void UnsubscribeForModel(string model, Action<DeviceAlertType, DiscoveredDevice> callback) => _modelSubscribers.Remove(model, callback);

    public void SetAutoConnectAction(Action<DeviceAlertType, DiscoveredDevice> callback) => AutoConnectAction = callback;

    public void SubscribeAutoConnectForDeviceId(string deviceId) => SubscribeForDeviceId(deviceId, AutoConnectAction);

    public void UnsubscribeAutoConnectForDeviceId(string deviceId) => UnsubscribeForOnDeviceId(deviceId, AutoConnectAction);

    private DiscoveredDeviceItem? Find(string deviceId) => ObservableDiscoveredDevices.Find(item => item.DiscoveredDevice.Id == deviceId);

    private void DeviceDiscovererAddOrUpdate(object? sender, DiscoveredDevice report) => EventProcessor.instance.QueueEvent(() =>
    {
        report.Name = DeviceNameSanitize(report);
        if (Find(report.Id) is { } item)
        {
            item.Update(report);
            OnDeviceUpdated.Raise(sender!, item.DiscoveredDevice);
            Notify(DeviceAlertType.Updated, item.DiscoveredDevice);
        }
        else if (!report.Bonded || report.SignalStrength is not (0 or DiscoveredDeviceItem.NoSignal))
        {
            ObservableDiscoveredDevices.Add(new DiscoveredDeviceItem(report));
            OnDeviceDiscovered.Raise(sender!, report);
            Notify(DeviceAlertType.Discovered, report);
        }
    });

    /// <summary>The device may well come back. So it stays in the list until it is too old.</summary>
    private void DeviceDiscovererOnDeviceRemoved(object? sender, DiscoveredDevice report) => EventProcessor.instance.QueueEvent(() =>
    {
        if (Find(report.Id) is not { } item) return;
        item.AgeBy(LifetimeRemovedAcceleration);
        Logger("Removed from persistent device discoverer: " + report.Id);
    });

    private void DeviceDiscovererOnScanFinished(object? sender, ScanFinishedEventArgs e)
    {
        if (_stopping > 0) return;
        EventProcessor.instance.QueueEvent(() =>
        {
            IsScanning = CurrentlyBackgroundScanning = false;
            CountSearch();
            OnScanFinished.Raise(sender!, e);
        });
    }

    private void CountSearch() => (_searchedBefore, _searchingSince) = (TimeSearched, null);

    /// <summary>A cancelled wait ends in a sweep too, but the start that cancelled it has begun the next wait already.</summary>
    private void OnTimerAction(PendingTaskTimer.TimerResult result, Exception? error) => EventProcessor.instance.QueueEvent(() =>
    {
        foreach (var item in ObservableDiscoveredDevices.Where(item => item.Age > DeviceLifetime).ToList()) Remove(item);
        if (IsScanning && result != PendingTaskTimer.TimerResult.Canceled) _cleanTimer.Start();
    });

    private void Remove(DiscoveredDeviceItem item)
    {
        Logger($"Remove: [{item.DiscoveredDevice.Id}]");
        ObservableDiscoveredDevices.Remove(item);
        OnDeviceRemoved.Raise(this, item.DiscoveredDevice);
        Notify(DeviceAlertType.Removed, item.DiscoveredDevice);
    }

    private void Notify(DeviceAlertType alert, DiscoveredDevice device)
    {
        _deviceIdSubscribers.Notify(device.Id, alert, device);
        if (!string.IsNullOrEmpty(device.Name)) _modelSubscribers.Notify(device.Name, alert, device);
    }
}
