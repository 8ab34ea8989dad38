namespace Corvane.DeviceProtocol;

/// <summary>The link to one dive computer that the connector program holds.</summary>
public sealed class ConsoleDaemonDiveComputerDataLinkAdaptor : IDeviceDataLink
{
    private const int STANDARD_TIMEOUT_MS = 10_000;

    private readonly string _deviceId;
    private readonly BTDesktopDaemon _daemon;
    private readonly int? _number;

    public ConsoleDaemonDiveComputerDataLinkAdaptor(string deviceId, int connectionKind, int connectionProtocol, BTDesktopDaemon daemon)
    {
        (_deviceId, ConnectionKind, ConnectionProtocol, _daemon) = (deviceId, connectionKind, connectionProtocol, daemon);
        _number = daemon.GetLinkNumber(deviceId);
        daemon.DeviceDisconnected += HearDisconnected;
        daemon.OnFrameReady += HearFrameReady;
    }

    public event EventHandler<string>? OnDeviceDisconnected;
    public event EventHandler? OnBlockReady;

    /// <summary>One of <see cref="ConnectionKinds"/>.</summary>
    public int ConnectionKind { get; }

    public int ConnectionProtocol { get; }

    /// <summary>Whether this link is over. What the connector then says of the device concerns another one.</summary>
    public bool HasEnded => _number is null || _daemon.GetLinkNumber(_deviceId) != _number;

    public Task<DataLinkSendResult> SendAsync(byte[] packet) => HasEnded
        ? Task.FromResult(new DataLinkSendResult { ErrorCode = LinkStatusCode.DIVE_COMPUTER_DISCONNECTED, ErrorMessage = LocalizeHelper.Get("dc_bt/connection_interrupted") })
        : _daemon.Ask<DataLinkSendResult>(new SendBlockCommand { CommandName = Command.SENDBLOCK, DeviceID = _deviceId, Data = packet }, STANDARD_TIMEOUT_MS);

    /// <summary>What came before the end can still be read, until the device is connected anew.</summary>
    public async Task<DataLinkReadResult<byte[]>> ReadFrameAsync(int timeout)
    {
        if (HasEnded && _daemon.IsConnected(_deviceId)) return new() { ErrorCode = 10, ErrorMessage = "Timeout exceeded" };
        var result = await _daemon.Ask<DataLinkReadResult<byte[]>>(
            new ReadBlockCommand { CommandName = Command.READBLOCK, DeviceID = _deviceId, Timeout = timeout }, timeout);
        // To whoever reads, a computer or a connector that has gone is one that doesn't answer.
        if (result.ErrorCode is LinkStatusCode.CONNECT_ERROR or LinkStatusCode.DIVE_COMPUTER_DISCONNECTED) result.ErrorCode = 10;
        return result;
    }

    public ILoopbusLinkMessage? ParseMessage(byte[] frame)
        => ConnectionProtocols.ParseMessage(ConnectionProtocol, frame);

    public Task<DisconnectDeviceResult> Disconnect()
        => _daemon.Ask<DisconnectDeviceResult>(new DisconnectCommand { CommandName = Command.DISCONNECT, DeviceID = _deviceId }, STANDARD_TIMEOUT_MS);

    private void HearDisconnected(object? sender, string deviceId)
    {
        if (deviceId != _deviceId || !HasEnded) return;
        _daemon.DeviceDisconnected -= HearDisconnected;
        _daemon.OnFrameReady -= HearFrameReady;
        OnDeviceDisconnected.Raise(this, deviceId);
    }

    private void HearFrameReady(object? sender, string deviceId)
    {
        if (deviceId == _deviceId) OnBlockReady?.Invoke(this, EventArgs.Empty);
    }
}
