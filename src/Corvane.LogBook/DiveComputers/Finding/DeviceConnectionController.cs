using Corvane.DeviceProtocol;
using Corvane.LogBook.Accounts;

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
    private readonly List<ConnectedDiveComputer> _connectedDevices = [];
    private ConnectionAttempt? _attempt;

    /// <param name="connector">Reports every link that comes about, whoever asked for it.</param>
    /// <param name="dropLink">Ends the link with this id, or the attempt to make one.</param>
    public DeviceConnectionController(IDeviceConnector connector, Action<string> dropLink)
    {
        (_connector, _dropLink) = (connector, dropLink);
        connector.DiveComputerConnectResult += OnDiveComputerConnectResult;
        UserAccountsPersistence.OnActiveUserChanged += DisconnectFromFormerAccount;
    }

    /// <summary>With the device's id and one of <see cref="ConnectionKinds"/>.</summary>
    public event Action<string, int>? onStartConnection;
    public event Action<ConnectToDiveComputerResult>? onConnected;
    public event Action<ConnectToDiveComputerResult>? onFailedConnection;
    public event Action<ConnectedOneTimeDevice, DisconnectResult>? onDisconnected;

    /// <summary>Where the controller tells what it does, when support asks for it.</summary>
    public static Action<string> Logger { get; set; } = _ => { };

    public bool IsAttemptingConnection => _attempt is not null;

    /// <summary>Cancelled with the end of the present attempt.</summary>
    public CancellationToken AttemptEnded => _attempt?.Ended ?? CancellationToken.None;

    public bool IsADeviceConnected => _connectedDevices.Count > 0;

    public ConnectedOneTimeDevice? FirstConnectedDevice => _connectedDevices.FirstOrDefault()?.Device;

    /// <summary>Those that have been identified, the oldest connection first.</summary>
    public IReadOnlyList<ConnectedDiveComputer> ConnectedDevices => _connectedDevices;

    /// <summary>Returns at once. Of the two callbacks one comes, once, unless Bluetooth is off: then the diver is told, and nothing begins.</summary>
    public void Connect(
        string deviceId,
        string broadcastName,
        int connectionType,
        Action<ConnectToDiveComputerResult>? onSuccess = null,
        Action<ConnectToDiveComputerResult>? onFail = null)
    {
        if (!BluetoothHardwareState.IsBluetoothEnabled)
        {
            _ = DiveComputerDialogues.ShowTurnOnBluetooth();
            return;
        }

        Logger($"Connect deviceId[{deviceId}] connectionType[{connectionType}]");
        _attempt = new ConnectionAttempt(deviceId, onSuccess, onFail);
        onStartConnection.Raise(deviceId, connectionType);
        _connector.ConnectToDevice(deviceId, connectionType, broadcastName);
    }

    /// <summary>Gives the present attempt up. It then fails with an <see cref="OperationCanceledException"/>, and nothing stays connected.</summary>
    public void CancelConnection()
    {
        if (_attempt is not { IsCancelled: false } attempt) return;
        attempt.IsCancelled = true;
        _dropLink(attempt.DeviceId);
    }

    /// <summary>Says farewell, on which a dive computer hangs up. Ends when it has, or when the link was dropped instead.</summary>
    public async Task Disconnect(ConnectedDiveComputer computer)
    {
        _ = SayFarewell(computer);
        await Task.WhenAny(computer.Gone, Task.Delay(TimeToHangUp, MachinePorts.Clock));
        if (!computer.IsGone) _dropLink(computer.Device.DeviceId);
    }

    public void DisconnectAllKnownDevices() => EventProcessor.instance.QueueEvent(() => _ = DisconnectAllKnownDevicesAsync());

    public Task DisconnectAllKnownDevicesAsync() => Task.WhenAll(_connectedDevices.Select(Disconnect));

    public void Dispose()
    {
        UserAccountsPersistence.OnActiveUserChanged -= DisconnectFromFormerAccount;
        _connector.DiveComputerConnectResult -= OnDiveComputerConnectResult;
        foreach (var computer in _connectedDevices) (computer.Device.Communicator as IDisposable)?.Dispose();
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

    private void DisconnectFromFormerAccount(string account) => DisconnectAllKnownDevices();

    private async void OnDiveComputerConnectResult(object? sender, ConnectToDiveComputerResult result)
    {
        Logger($"ConnectResult Success[{result.Success}]");
        var attempt = _attempt?.DeviceId == result.DeviceId ? _attempt : null;
        if (result.ConnectedDevice is not { } device || !result.Success)
        {
            if (result.Success) Fail(result, LinkStatusCode.CONNECT_ERROR, "dc_bt/unable_to_connect_error");
            ConnectionFailed(result, attempt);
            return;
        }

        // Listen first, then ask: the link may drop in between.
        var computer = new ConnectedDiveComputer(device);
        device.Communicator.OnDisconnected += (_, e) => EventProcessor.instance.QueueEvent(() => OnCommunicatorDisconnected(computer, e));
        try
        {
            computer.SerialNumber = await BluetoothBrennicFWSupportFunctions.GetSerialNumberWithRetriesAsync(device);
            var firmwareId = await GetFirmwareId(device);
            computer.FirmwareId = firmwareId.Data ?? "";
            if (!firmwareId.Success) result.PropagateErrorFrom(firmwareId);
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The dive computer was not identified: {ex}", LogManager.LOGLEVEL.ERROR);
            Fail(result, LinkStatusCode.CONNECT_ERROR, "dc_bt/unable_to_connect_error", ex);
        }

        if (computer.IsGone) Fail(result, LinkStatusCode.DIVE_COMPUTER_DISCONNECTED, "dc_bt/connection_interrupted");
        if (result.Success && attempt is not { IsCancelled: true })
        {
            _connectedDevices.Add(computer);
            Logger($"ConnectResult Connected deviceId[{device.DeviceId}]");
            DCSetup(result, attempt);
            return;
        }

        result.Success = false;
        result.ConnectedDevice = null;
        // The next try must not find the line taken.
        if (!computer.IsGone) await Disconnect(computer);
        ConnectionFailed(result, attempt);
    }

    private void DCSetup(ConnectToDiveComputerResult result, ConnectionAttempt? attempt)
    {
        onConnected.Raise(result);
        EndAttempt(result, attempt);
    }

    private void ConnectionFailed(ConnectToDiveComputerResult result, ConnectionAttempt? attempt)
    {
        if (attempt is { IsCancelled: true }) result.Exception = new OperationCanceledException();
        EndAttempt(result, attempt);
        onFailedConnection.Raise(result);
    }

    /// <summary>A callback may begin the next attempt.</summary>
    private void EndAttempt(ConnectToDiveComputerResult result, ConnectionAttempt? attempt)
    {
        if (_attempt == attempt) _attempt = null;
        using (attempt) attempt?.End(result);
    }

    private void OnCommunicatorDisconnected(ConnectedDiveComputer computer, DisconnectResult reason)
    {
        computer.HasGone();
        if (_connectedDevices.Remove(computer)) onDisconnected.Raise(computer.Device, reason);
    }
}
