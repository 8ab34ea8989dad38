using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Connects dive computers, finds out which ones they are, and knows those that are on the line.</summary>
/// <remarks>For the main thread, on which its events come too.</remarks>
public sealed class DeviceConnectionController : IDisposable
{
    /// <summary>What dive computers without a command for it are taken to have.</summary>
    private const string UsualFirmwareId = "02-02";

    private static readonly TimeSpan TimeToHangUp = TimeSpan.FromSeconds(2);

    private readonly IDeviceConnector _connector;
    private readonly Action<string> _dropLink;
    private readonly BluetoothPersistentDeviceDiscover _discovered;
    private readonly DiveComputerSetup _setup;
    private readonly List<ConnectedDiveComputer> _connectedDevices = [];

    /// <summary>The last one is the one that counts. Those before it have been given up and will end soon.</summary>
    private readonly List<ConnectionAttempt> _attempts = [];

    /// <param name="connector">Makes the links.</param>
    /// <param name="dropLink">Ends the link with this id, or the attempt to make one.</param>
    /// <param name="discovered">Where a known dive computer is looked for that goes by another id now.</param>
    /// <param name="setup">Does the rest with a dive computer that is connected.</param>
    internal DeviceConnectionController(
        IDeviceConnector connector, Action<string> dropLink, BluetoothPersistentDeviceDiscover discovered, DiveComputerSetup setup)
        => (_connector, _dropLink, _discovered, _setup) = (connector, dropLink, discovered, setup);

    /// <summary>With the device's id and one of <see cref="ConnectionKinds"/>.</summary>
    public event Action<string, int>? onStartConnection;
    public event Action<ConnectToDiveComputerResult>? onConnected;
    public event Action<ConnectToDiveComputerResult>? onFailedConnection;
    public event Action<ConnectedOneTimeDevice, DisconnectResult>? onDisconnected;

    /// <summary>Where the controller tells what it does, when support asks for it.</summary>
    public Action<string> Logger { get; set; } = _ => { };

    public bool IsAttemptingConnection => _attempts.Count > 0;

    /// <summary>The diver has asked for the connection that is coming about.</summary>
    public bool IsDiverWaiting => _attempts is [.., { IsAutomatic: false }];

    /// <summary>The dive computer is being connected, and the diver may see it.</summary>
    public bool IsConnecting(DCDeviceAgent agent) => _attempts is [.., { IsQuiet: false } attempt] && attempt.DeviceId == agent.DeviceId;

    /// <summary>Nobody needs to see the attempt that is being made, or to hear that it failed.</summary>
    public bool IsQuiet => _attempts is [.., { IsQuiet: true }];

    public bool IsADeviceConnected => _connectedDevices.Count > 0;

    public ConnectedOneTimeDevice? FirstConnectedDevice => _connectedDevices.FirstOrDefault()?.Device;

    /// <summary>Those that have been identified, the oldest connection first.</summary>
    public IReadOnlyList<ConnectedDiveComputer> ConnectedDevices => _connectedDevices;

    /// <summary>
    /// Returns at once. Of the two callbacks one comes, once. With Bluetooth off the diver is told, and the attempt counts as
    /// given up.
    /// </summary>
    public void Connect(
        string deviceId,
        string broadcastName,
        int connectionType,
        Action<ConnectToDiveComputerResult>? onSuccess = null,
        Action<ConnectToDiveComputerResult>? onFail = null,
        bool isAutomatic = false,
        bool isQuiet = false)
        => Begin(new ConnectionAttempt(deviceId, onSuccess, onFail) { IsAutomatic = isAutomatic, IsQuiet = isQuiet }, broadcastName, connectionType);

    /// <summary>
    /// Connects a known dive computer in place of those on the line. When it doesn't answer by its id, those in reach are asked
    /// whether they are it.
    /// </summary>
    public Task<ConnectToDiveComputerResult> ConnectByDeviceFallbackWithModel(DCDeviceAgent agent)
    {
        var ended = new TaskCompletionSource<ConnectToDiveComputerResult>();
        var known = agent.CachedLinkedDevice;
        Begin(new ConnectionAttempt(agent.DeviceId, ended.SetResult, ended.SetResult) { Sought = known }, known.BroadcastName ?? "", known.ConnectionType);
        return ended.Task;
    }

    /// <summary>Gives the present attempt up. It then fails with an <see cref="OperationCanceledException"/>, and nothing stays connected.</summary>
    public void CancelConnection()
    {
        if (_attempts is [.., var attempt]) GiveUp(attempt);
    }

    /// <summary>Says farewell, on which a dive computer hangs up. Ends when it has, or when the link was dropped instead.</summary>
    public Task Disconnect(ConnectedDiveComputer computer) => computer.Farewell ??= HangUp(computer);

    /// <summary>Ends the connection with the dive computer, or the attempt to make one. Does nothing when there is neither.</summary>
    public Task Disconnect(DCDeviceAgent agent)
    {
        if (_attempts.LastOrDefault()?.DeviceId == agent.DeviceId) CancelConnection();
        return _connectedDevices.Find(computer => computer.Device == agent.ConnectedDevice) is { } computer ? Disconnect(computer) : Task.CompletedTask;
    }

    public void DisconnectAllKnownDevices() => EventProcessor.instance.QueueEvent(() => _ = DisconnectAllKnownDevicesAsync());

    public Task DisconnectAllKnownDevicesAsync() => Task.WhenAll(_connectedDevices.Select(Disconnect));

    /// <summary>For the end of an account. A dive computer that is being sent its firmware gets all of it first.</summary>
    public void LetGoOfAll()
    {
        CancelConnection();
        foreach (var computer in _connectedDevices) _ = LetGo(computer);
    }

    public void Dispose()
    {
        foreach (var computer in _connectedDevices) (computer.Device.Communicator as IDisposable)?.Dispose();
    }

    /// <summary>The attempt that waits for this device; none when it was given up, or when others connect the device.</summary>
    internal ConnectionAttempt? FindAttempt(string deviceId)
        => _attempts is [.., { IsCancelled: false } attempt] && string.Equals(attempt.TriedId, deviceId, StringComparison.OrdinalIgnoreCase) ? attempt : null;

    internal ConnectedDiveComputer? FindConnected(string deviceId)
        => _connectedDevices.FindLast(computer => string.Equals(computer.Device.DeviceId, deviceId, StringComparison.OrdinalIgnoreCase));

    /// <summary>
    /// Ends a connection for which the dive computer wants a PIN that it doesn't get. It counts as one that has failed: the question
    /// would come back with the next.
    /// </summary>
    internal async Task RefusePin(ConnectedDiveComputer computer)
    {
        _dropLink(computer.Device.DeviceId);
        await computer.Gone;
        await MachinePorts.MainLoop.NextFrame();
        var result = new ConnectToDiveComputerResult { DeviceId = computer.Device.DeviceId, NeedsPin = true };
        if (computer.IsAutomatic) Fail(result, LinkStatusCode.PAIR_LOST, "dc_bt/auto_connect_needs_pin");
        else result.Exception = new OperationCanceledException();
        onFailedConnection.Raise(result);
    }

    internal void GiveUp(ConnectionAttempt attempt)
    {
        if (attempt.IsCancelled) return;
        attempt.IsCancelled = true;
        _dropLink(attempt.TriedId);
    }

    private static async Task SayFarewell(ConnectedDiveComputer computer)
    {
        try
        {
            await computer.Device.Communicator.SendGracefulDisconnectAsync();
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The dive computer did not hear the farewell: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }
    }

    /// <summary>Some of the oldest cannot answer, and are known all the same.</summary>
    private static async Task<DeviceResponse<string>> GetFirmwareId(ConnectedOneTimeDevice device)
    {
        var usual = new DeviceResponse<string> { Success = true, Data = UsualFirmwareId };
        if (!device.Communicator.SupportsCommand(nameof(IDeviceCommunicator.GetFWIDCodeAsync))) return usual;
        var response = await device.Communicator.GetFWIDCodeAsync();
        var isBrennic = device.BroadcastName?.Contains("Brennic", StringComparison.OrdinalIgnoreCase) ?? false;
        return response.Success || !isBrennic ? response : usual;
    }

    private static void Fail(ConnectToDiveComputerResult result, int errorCode, string term, Exception? ex = null)
        => result.PropagateErrorFrom(new BaseResponse { ErrorCode = errorCode, ErrorMessage = LocalizeHelper.Get(term), Exception = ex });

    private async Task HangUp(ConnectedDiveComputer computer)
    {
        _ = SayFarewell(computer);
        await Task.WhenAny(computer.Gone, Task.Delay(TimeToHangUp, MachinePorts.Clock));
        if (!computer.IsGone) _dropLink(computer.Device.DeviceId);
    }

    private async Task LetGo(ConnectedDiveComputer computer)
    {
        if (computer.Agent?.DCCommandQ is { } queue && queue.WillCurrentCommandDisconnect()) await queue.AddToQueue(CommandEvent.CLEAR, () => { });
        await Disconnect(computer);
    }

    private void Begin(ConnectionAttempt attempt, string broadcastName, int connectionType)
    {
        if (!BluetoothHardwareState.IsBluetoothEnabled)
        {
            if (!attempt.IsAutomatic) _ = DiveComputerDialogues.ShowTurnOnBluetooth();
            var refused = new ConnectToDiveComputerResult { DeviceId = attempt.DeviceId, Exception = new OperationCanceledException() };
            Fail(refused, ConnectDeviceResult.BLUETOOTH_NOT_ENABLED, "dc_bt/bluetooth_is_turned_off", refused.Exception);
            using (attempt) attempt.End(refused);
            return;
        }

        CancelConnection();
        _attempts.Add(attempt);
        onStartConnection.Raise(attempt.DeviceId, connectionType);
        _ = Run(attempt, broadcastName, connectionType);
    }

    private async Task Run(ConnectionAttempt attempt, string broadcastName, int connectionType)
    {
        if (attempt.Sought is not null) await DisconnectAllKnownDevicesAsync();
        var result = await Try(attempt, attempt.DeviceId, broadcastName, connectionType);
        if (!result.Success && !await TryOthers(attempt)) ConnectionFailed(result, attempt);
    }

    /// <summary>The known dive computer that is wanted may go by another id now.</summary>
    private async Task<bool> TryOthers(ConnectionAttempt attempt)
    {
        if (attempt.Sought is not { } known) return false;
        foreach (var device in ConnectByListForChangedID.GetCandidates(_discovered.DiscoveredDeviceArray, known, _setup.KnownIds))
            if ((await Try(attempt, device.Id, device.Name, device.ConnectionKind)).Success) return true;
        return false;
    }

    /// <summary>What comes about is set up, or doesn't stay connected.</summary>
    private async Task<ConnectToDiveComputerResult> Try(ConnectionAttempt attempt, string deviceId, string? broadcastName, int connectionType)
    {
        if (attempt.IsCancelled) return new() { DeviceId = deviceId };
        Logger($"Connect deviceId[{deviceId}] connectionType[{connectionType}]");
        attempt.TriedId = deviceId;
        var result = await _connector.ConnectToDevice(deviceId, connectionType, broadcastName);
        Logger($"ConnectResult Success[{result.Success}]");
        if (result is { Success: true, ConnectedDevice: { } device })
        {
            var computer = await Identify(device, result, attempt);
            if (result.Success)
            {
                DCSetup(computer, result, attempt);
                return result;
            }

            result.ConnectedDevice = null;
            // The next try must not find the line taken.
            if (!computer.IsGone) await Disconnect(computer);
        }
        else if (result.Success)
        {
            Fail(result, LinkStatusCode.CONNECT_ERROR, "dc_bt/unable_to_connect_error");
        }

        return result;
    }

    /// <summary>The result becomes a failure when it isn't known who this is, or somebody else is wanted.</summary>
    private async Task<ConnectedDiveComputer> Identify(ConnectedOneTimeDevice device, ConnectToDiveComputerResult result, ConnectionAttempt attempt)
    {
        // Listen first, then ask: the link may drop in between.
        var computer = new ConnectedDiveComputer(device);
        device.Communicator.OnDisconnected += (_, e) => EventProcessor.instance.QueueEvent(() => OnCommunicatorDisconnected(computer, e));
        try
        {
            computer.SerialNumber = await BluetoothBrennicFWSupportFunctions.GetSerialNumberWithRetriesAsync(device);
            if (!attempt.Wants(computer.SerialNumber))
            {
                Fail(result, ConnectDeviceResult.NOT_FOUND_FROM_ADDRESS, "dc_bt/error_dict_not_found");
                return computer;
            }

            var firmwareId = await GetFirmwareId(device);
            computer.FirmwareId = firmwareId.Data ?? "";
            result.PropagateErrorFrom(firmwareId);
            if (result.Success && !computer.IsGone && !attempt.IsCancelled) result.PropagateErrorFrom(await _setup.FindAgent(computer));
        }
        catch (TimeoutException ex)
        {
            Fail(result, DeviceResponseCodes.TIMED_OUT, "dc_bt/timeout_exceeded", ex);
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The dive computer was not identified: {ex}", LogManager.LOGLEVEL.ERROR);
            Fail(result, LinkStatusCode.CONNECT_ERROR, "dc_bt/unable_to_connect_error", ex);
        }

        // These mean one thing for an answer and another for a connection: 4 is "Bluetooth is off" there.
        if (result is { Success: false, ErrorCode: >= 1 and <= 5 }) Fail(result, LinkStatusCode.CONNECT_ERROR, "dc_bt/unable_to_connect_error");
        if (computer.IsGone) Fail(result, LinkStatusCode.DIVE_COMPUTER_DISCONNECTED, attempt.NeedsPin ? "dc_bt/not_paired" : "dc_bt/connection_interrupted");
        if (attempt.IsCancelled) result.Success = false;
        return computer;
    }

    private void DCSetup(ConnectedDiveComputer computer, ConnectToDiveComputerResult result, ConnectionAttempt attempt)
    {
        var agent = computer.Agent!;
        agent.ConnectedDevice = computer.Device;
        computer.IsAutomatic = attempt.IsAutomatic;
        computer.Device.Communicator.OnProgress += (_, e)
            => EventProcessor.instance.QueueEvent(() => agent.ConnectionRelay.SetTransferProgress(e.TransferredBytes, e.TotalBytes));
        _connectedDevices.Add(computer);
        Logger($"ConnectResult Connected deviceId[{computer.Device.DeviceId}]");
        onConnected.Raise(result);
        _setup.Begin(computer);
        EndAttempt(result, attempt);
    }

    private void ConnectionFailed(ConnectToDiveComputerResult result, ConnectionAttempt attempt)
    {
        if (attempt.IsAutomatic && (attempt.NeedsPin || attempt.HasForgotten)) Fail(result, LinkStatusCode.PAIR_LOST, attempt.NeedsPin ? "dc_bt/auto_connect_needs_pin" : "dc_bt/auto_connect_forgotten");
        else if (attempt.IsCancelled) result.Exception = new OperationCanceledException();
        result.NeedsPin = attempt.NeedsPin;
        result.HasForgotten = attempt.HasForgotten || (result.ErrorCode == LinkStatusCode.PAIR_LOST && !attempt.NeedsPin);
        EndAttempt(result, attempt);
        onFailedConnection.Raise(result);
    }

    /// <summary>A callback may begin the next attempt.</summary>
    private void EndAttempt(ConnectToDiveComputerResult result, ConnectionAttempt attempt)
    {
        _attempts.Remove(attempt);
        using (attempt) attempt.End(result);
    }

    private void OnCommunicatorDisconnected(ConnectedDiveComputer computer, DisconnectResult reason)
    {
        computer.HasGone();
        if (!_connectedDevices.Remove(computer)) return;
        _setup.End(computer);
        onDisconnected.Raise(computer.Device, reason);
    }
}
