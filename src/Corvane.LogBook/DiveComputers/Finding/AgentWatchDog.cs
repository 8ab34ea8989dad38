using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>
/// Lets known dive computers know whether they are in reach, and connects those that the diver wants connected by
/// themselves, one at a time. Such an attempt never asks the diver anything, and what the diver decided holds: that is in
/// each computer's <see cref="AutoConnection"/>.
/// </summary>
/// <remarks>For the main thread. Lives as long as the application.</remarks>
public sealed class AgentWatchDog
{
    /// <summary>From the sighting of a dive computer to its connection: the diver may be about to do something else.</summary>
    private static readonly TimeSpan BT_DEVICE_INIT_DELAY_MS = TimeSpan.FromMilliseconds(3000);

    /// <summary>So long a dive computer that has gone is left alone.</summary>
    private static readonly TimeSpan CONNECTION_CD_DELAY = TimeSpan.FromMilliseconds(5000);

    /// <summary>So long a dive computer whose link broke has to come back before another one takes its place.</summary>
    private static readonly TimeSpan TimeToReturn = TimeSpan.FromSeconds(25);

    private readonly BluetoothPersistentDeviceDiscover _bluetoothPersistentDeviceDiscover;
    private readonly DeviceConnectionController _deviceConnectionController;
    private readonly DCAgentController _dcAgentController;

    /// <summary>The ids of the known dive computers, of which the search tells when they come into reach.</summary>
    private readonly HashSet<string> _followedDevices = [];

    /// <summary>The ids of the dive computers that are being connected.</summary>
    private readonly HashSet<string> _activelyConnectedDevices = [];

    /// <summary>The ids of computers that have just gone, one entry for each time.</summary>
    private readonly List<string> _deviceConnectionCooldown = [];

    /// <summary>The id of the one whose link broke last, for which others wait.</summary>
    private string _awaited = "";
    private DateTimeOffset _awaitedUntil;

    public AgentWatchDog(
        BluetoothPersistentDeviceDiscover bluetoothPersistentDeviceDiscover,
        DeviceConnectionController deviceConnectionController,
        DCAgentController dcAgentController)
    {
        (_bluetoothPersistentDeviceDiscover, _deviceConnectionController, _dcAgentController) =
            (bluetoothPersistentDeviceDiscover, deviceConnectionController, dcAgentController);
        bluetoothPersistentDeviceDiscover.SetAutoConnectAction(ConnectToSubscribedDeviceById);
        bluetoothPersistentDeviceDiscover.EnableBackgroundScanning();
        deviceConnectionController.onConnected += OnConnected;
        deviceConnectionController.onFailedConnection += OnFailedConnection;
        deviceConnectionController.onDisconnected += OnDisconnected;
    }

    /// <summary>Follows the dive computers that are known now, by the ids that they have now.</summary>
    public void UpdateDeviceList()
    {
        Stop();
        foreach (var agent in _dcAgentController.GetAgentList().Where(agent => agent.DeviceId.Length > 0))
        {
            _followedDevices.Add(agent.DeviceId);
            _bluetoothPersistentDeviceDiscover.SubscribeForDeviceId(agent.DeviceId, UpdateDetectionStatus);
            if (DCAgentUtil.ConnectsByItself(agent)) _bluetoothPersistentDeviceDiscover.SubscribeAutoConnectForDeviceId(agent.DeviceId);
        }
    }

    /// <summary>Follows nobody any more, and connects nobody.</summary>
    public void Stop()
    {
        foreach (var deviceId in _followedDevices)
        {
            _bluetoothPersistentDeviceDiscover.UnsubscribeForOnDeviceId(deviceId, UpdateDetectionStatus);
            _bluetoothPersistentDeviceDiscover.UnsubscribeAutoConnectForDeviceId(deviceId);
        }

        _followedDevices.Clear();
    }

    /// <summary>The diver doesn't want this dive computer on the line. It is disconnected, and left alone until it has been out of reach.</summary>
    public Task SendAway(DCDeviceAgent agent)
    {
        agent.AutoConnection.SendAway(_bluetoothPersistentDeviceDiscover.TimeSearched);
        return _deviceConnectionController.Disconnect(agent);
    }

    /// <summary>For each dive computer that is to be read in the background: from which dive on.</summary>
    public void UpdateTimesForBackgroundDownloader()
    {
        foreach (var agent in _dcAgentController.GetAgentList().Where(agent => agent.CustomDiveComputer.BackgroundDownloadEnabled != 0))
            BackgroundLogDownloader.SetDiveComputer(agent.DeviceId, BackgroundLogDownloader.GetMostRecentTimeStamp(agent));
    }

    private void UpdateDetectionStatus(DeviceAlertType alertType, DiscoveredDevice device)
    {
        if (_dcAgentController.GetModelByDeviceId(device.Id) is not { } agent) return;
        if (alertType != DeviceAlertType.Removed && device.SignalStrength != 0) agent.AutoConnection.Hear(_bluetoothPersistentDeviceDiscover.TimeSearched);
        agent.BluetoothObserver.DetermineDetectionState(alertType);
    }

    private async void ConnectToSubscribedDeviceById(DeviceAlertType alertType, DiscoveredDevice device)
    {
        if (_activelyConnectedDevices.Contains(device.Id)
            || device.SignalStrength == 0
            || _deviceConnectionCooldown.Contains(device.Id)
            || (device.Id != _awaited && MachinePorts.Clock.GetUtcNow() < _awaitedUntil)
            || alertType == DeviceAlertType.Removed
            || !_bluetoothPersistentDeviceDiscover.CurrentlyBackgroundScanning
            || _deviceConnectionController.IsADeviceConnected
            || Settings.UsesOlderBluetoothWindows
            || _dcAgentController.GetModelByDeviceId(device.Id)?.AutoConnection.IsDue != true)
        {
            return;
        }

        _activelyConnectedDevices.Add(device.Id);
        await Task.Delay(BT_DEVICE_INIT_DELAY_MS, MachinePorts.Clock);
        // Much can have happened since: the diver may be adding another one.
        if (!_followedDevices.Contains(device.Id)
            || !_bluetoothPersistentDeviceDiscover.CurrentlyBackgroundScanning
            || _dcAgentController.GetModelByDeviceId(device.Id) is not { } agent
            || !DCAgentUtil.ConnectsByItself(agent)
            || !agent.AutoConnection.IsDue
            || _deviceConnectionController.IsAttemptingConnection
            || _deviceConnectionController.IsADeviceConnected)
        {
            ReleaseConnecting(device.Id);
            return;
        }

        var computer = agent.CachedLinkedDevice;
        _deviceConnectionController.Connect(
            device.Id,
            computer.BroadcastName ?? "",
            computer.ConnectionType,
            _ => ReleaseConnecting(device.Id),
            LearnFailure,
            isAutomatic: true,
            isQuiet: agent.AutoConnection.IsTriedQuietly);

        void LearnFailure(ConnectToDiveComputerResult result)
        {
            MachinePorts.Usage.RegisterError($"{BluetoothEvents.BT_ConnectionFail}", result.ErrorCode);
            ReleaseConnecting(device.Id);
        }
    }

    private void ReleaseConnecting(string deviceId) => _activelyConnectedDevices.Remove(deviceId);

    private void OnConnected(ConnectToDiveComputerResult result)
        => _dcAgentController.GetModelByDeviceId(result.ConnectedDevice!.DeviceId)?.AutoConnection.Welcome();

    private void OnFailedConnection(ConnectToDiveComputerResult result)
    {
        if (_dcAgentController.GetModelByDeviceId(result.DeviceId) is not { } agent) return;
        if (result.NeedsPin) agent.AutoConnection.NeedPin();
        else if (result.HasForgotten || !(result.HasNoBluetooth || result.Exception is OperationCanceledException)) agent.AutoConnection.Refuse(result.HasForgotten);
    }

    private async void OnDisconnected(ConnectedOneTimeDevice device, DisconnectResult reason)
    {
        if (_dcAgentController.GetModelByDeviceId(device.DeviceId) is { AutoConnection.IsDue: true } agent && DCAgentUtil.ConnectsByItself(agent))
            (_awaited, _awaitedUntil) = (device.DeviceId, MachinePorts.Clock.GetUtcNow() + TimeToReturn);
        _deviceConnectionCooldown.Add(device.DeviceId);
        _bluetoothPersistentDeviceDiscover.RemoveDevice(device.DeviceId);
        await Task.Delay(CONNECTION_CD_DELAY, MachinePorts.Clock);
        _deviceConnectionCooldown.Remove(device.DeviceId);
    }
}
