using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>
/// Keeps looking for known dive computers while none is being connected, for divers who have one with Bluetooth Low Energy.
/// A search that is refused or breaks off is tried again, ever less often.
/// </summary>
/// <remarks>Lives as long as the application.</remarks>
internal sealed class BackgroundBluetoothLEScanner
{
    private static readonly TimeSpan ShortestPause = TimeSpan.FromSeconds(1);
    private static readonly TimeSpan LongestPause = TimeSpan.FromSeconds(30);

    private readonly BluetoothPersistentDeviceDiscover _discovered;
    private readonly DeviceConnectionController _connections;
    private readonly Func<bool> _isWanted;
    private readonly Action<ScanForDevicesResult> _tellResult;
    private TimeSpan _pause = ShortestPause;
    private TimeSpan _searched;
    private bool _isPausing;

    /// <param name="discovered">Through which it scans.</param>
    /// <param name="connections">No scan disturbs a connection that is coming about.</param>
    /// <param name="window">When the diver looks, known computers are to be there.</param>
    /// <param name="isWanted">Whether there is a dive computer to look for, and the diver is there.</param>
    /// <param name="tellResult">Hears how each scan began.</param>
    public BackgroundBluetoothLEScanner(
        BluetoothPersistentDeviceDiscover discovered,
        DeviceConnectionController connections,
        IDiveComputerWindow window,
        Func<bool> isWanted,
        Action<ScanForDevicesResult> tellResult)
    {
        (_discovered, _connections, _isWanted, _tellResult) = (discovered, connections, isWanted, tellResult);
        discovered.OnScanFinished += (_, _) => _ = TryAgain();
        connections.onStartConnection += (_, _) => StopScan();
        connections.onConnected += _ => StartBackgroundScan();
        connections.onFailedConnection += _ => StartBackgroundScan();
        connections.onDisconnected += (_, _) => StartBackgroundScan();
        window.OnPanelOpen += StartBackgroundScan;
        window.OnAddDiveComputerCancelled += Restart;
        window.OnConnectionWindowDismissed += StartBackgroundScan;
        Settings.blueToothModeChange += OnBluetoothModeChanged;
    }

    /// <summary>To be called when a dive computer was added or removed.</summary>
    public void RefreshScan()
    {
        if (_isWanted()) StartBackgroundScan();
        else if (_discovered.CurrentlyBackgroundScanning) StopScan();
    }

    /// <summary>Returns at once. Does nothing while there is a scan already, or a connection is coming about.</summary>
    public async void StartBackgroundScan()
    {
        await MachinePorts.MainLoop.NextFrame();
        if (_discovered.IsScanning || _connections.IsAttemptingConnection || Settings.UsesOlderBluetoothWindows || !_isWanted()) return;
        var result = await _discovered.StartBackgroundScan(ScanTypes.Background);
        _tellResult(result);
        if (!result.Success) await TryAgain();
    }

    private async Task TryAgain()
    {
        if (_isPausing) return;
        var sinceLastTry = _discovered.TimeSearched - _searched;
        // What held for a while has not broken off again and again.
        if (sinceLastTry >= LongestPause) _pause = ShortestPause;
        _searched += sinceLastTry;
        _isPausing = true;
        await Task.Delay(_pause, MachinePorts.Clock);
        _isPausing = false;
        _pause = TimeSpan.FromTicks(Math.Min(2 * _pause.Ticks, LongestPause.Ticks));
        StartBackgroundScan();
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
