using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Keeps looking for known dive computers while none is being connected, for divers who have one with Bluetooth Low Energy.</summary>
/// <remarks>Lives as long as the application.</remarks>
internal sealed class BackgroundBluetoothLEScanner
{
    private readonly BluetoothPersistentDeviceDiscover _discovered;
    private readonly DeviceConnectionController _connections;
    private readonly Func<bool> _areAnyBtleAvailable;
    private readonly Func<IDeviceResponse, Func<Task>?> _getErrorPopup;

    /// <param name="discovered">Through which it scans.</param>
    /// <param name="connections">No scan disturbs a connection that is coming about.</param>
    /// <param name="window">When the diver looks, known computers are to be there.</param>
    /// <param name="areAnyBtleAvailable">Whether there is a dive computer to look for.</param>
    /// <param name="getErrorPopup">What tells the diver of a refused scan.</param>
    public BackgroundBluetoothLEScanner(
        BluetoothPersistentDeviceDiscover discovered,
        DeviceConnectionController connections,
        IDiveComputerWindow window,
        Func<bool> areAnyBtleAvailable,
        Func<IDeviceResponse, Func<Task>?> getErrorPopup)
    {
        (_discovered, _connections, _areAnyBtleAvailable, _getErrorPopup) = (discovered, connections, areAnyBtleAvailable, getErrorPopup);
        connections.onStartConnection += (_, _) => StopScan();
        connections.onConnected += _ => StartBackgroundScan();
        connections.onFailedConnection += _ => StartBackgroundScan();
        connections.onDisconnected += (_, _) => StartBackgroundScan();
        window.OnPanelOpen += StartBackgroundScan;
        window.OnAddDiveComputerCancelled += Restart;
        window.OnConnectionWindowDismissed += StartBackgroundScan;
        Settings.blueToothModeChange += OnBluetoothModeChanged;
    }

    /// <summary>The known dive computers are others now.</summary>
    public void RefreshScan()
    {
        if (_areAnyBtleAvailable()) StartBackgroundScan();
        else if (_discovered.CurrentlyBackgroundScanning) StopScan();
    }

    /// <summary>Returns at once. Does nothing while there is a scan already, or a connection is coming about.</summary>
    public async void StartBackgroundScan()
    {
        await MachinePorts.MainLoop.NextFrame();
        if (_discovered.IsScanning || _connections.IsAttemptingConnection || Settings.UsesOlderBluetoothWindows || !_areAnyBtleAvailable()) return;
        var result = await _discovered.StartBackgroundScan(ScanTypes.Background);
        if (_getErrorPopup(result) is { } tellDiver) await tellDiver();
    }

    private void OnBluetoothModeChanged(int mode)
    {
        if (Settings.UsesOlderBluetoothWindows) StopScan();
        else StartBackgroundScan();
    }

    private void Restart()
    {
        _ = _discovered.StopScan();
        StartBackgroundScan();
    }

    private void StopScan()
    {
        if (_discovered.IsScanning) _ = _discovered.StopScan();
    }
}
