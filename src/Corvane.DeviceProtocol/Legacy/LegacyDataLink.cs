namespace Corvane.DeviceProtocol;

/// <summary>What an <see cref="IBluetoothConnection"/> carries from its connection to its end, as whole packets.</summary>
internal sealed class LegacyDataLink : IDeviceDataLink
{
    private readonly IBluetoothConnection _connection;
    private readonly PacketInbox _inbox = new();

    /// <summary>Serves both generations: this link's notifications are pieces of a stream, wherever they were cut.</summary>
    private readonly LoopbusDccp2ReceiveBuffer _received = new();

    public LegacyDataLink(IBluetoothConnection connection)
    {
        _connection = connection;
        connection.DataReceived += Hear;
        connection.DeviceDisconnected += End;
    }

    public event EventHandler<string>? OnDeviceDisconnected;
    public event EventHandler? OnBlockReady;

    public int ConnectionProtocol => ConnectionProtocols.DCCP1;

    public ILoopbusLinkMessage? ParseMessage(byte[] frame) => ConnectionProtocols.ParseMessage(ConnectionProtocol, frame);

    public Task<DataLinkSendResult> SendAsync(byte[] packet)
    {
        _connection.Send(packet);
        return Task.FromResult(new DataLinkSendResult { Success = true });
    }

    public Task<DataLinkReadResult<byte[]>> ReadFrameAsync(int timeout) => _inbox.Read(timeout);

    private void Hear(byte[] bytes)
    {
        foreach (var packet in _received.OnData(bytes))
        {
            if (SLIPUtil.Decode(packet) is not { } frame || ParseMessage(frame) is not { MessageType: 0 }) continue;
            _inbox.Add(packet);
            OnBlockReady?.Invoke(this, EventArgs.Empty);
        }
    }

    private void End()
    {
        _connection.DataReceived -= Hear;
        _connection.DeviceDisconnected -= End;
        _inbox.Close();
        OnDeviceDisconnected.Raise(this, _connection.FoundDeviceAddress);
    }
}
