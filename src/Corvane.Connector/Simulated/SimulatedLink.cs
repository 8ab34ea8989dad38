using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>A link that carries whole packets to a simulated dive computer and back.</summary>
public sealed class SimulatedLink : IDeviceDataLink, IRadioLink
{
    private readonly SimulatedDiveComputer _computer;
    private readonly LoopbusDccp2ReceiveBuffer _outgoing = new();
    private readonly PacketInbox _inbox = new();
    private int _hasEnded;

    /// <summary>Connects the computer.</summary>
    public SimulatedLink(SimulatedDiveComputer computer)
    {
        _computer = computer;
        computer.Answered += OnAnswered;
        computer.Dropped += OnDropped;
        computer.Connect();
    }

    public event EventHandler<string>? OnDeviceDisconnected;
    public event EventHandler? OnBlockReady;
    public event Action? PacketArrived;

    public int ConnectionProtocol => _computer.ConnectionProtocol;

    public Task<DataLinkSendResult> SendAsync(byte[] packet)
    {
        if (!_computer.IsConnected)
            return Task.FromResult(new DataLinkSendResult { ErrorCode = LinkStatusCode.DIVE_COMPUTER_DISCONNECTED, ErrorMessage = "The dive computer has disconnected." });
        foreach (var whole in _outgoing.OnData(packet))
        {
            if (SLIPUtil.Decode(whole) is { } frame) _computer.Receive(frame);
        }

        return Task.FromResult(new DataLinkSendResult { Success = true });
    }

    public Task<DataLinkReadResult<byte[]>> ReadFrameAsync(int timeout) => _inbox.Read(timeout);

    public ILoopbusLinkMessage? ParseMessage(byte[] frame) => ConnectionProtocols.ParseMessage(ConnectionProtocol, frame);

    Task<DataLinkSendResult> IRadioLink.Send(byte[] packet) => SendAsync(packet);

    Task<DataLinkReadResult<byte[]>> IRadioLink.Read(int timeout, CancellationToken cancellation) => _inbox.Read(timeout, cancellation);

    /// <summary>Ends the link from this side.</summary>
    public void Disconnect()
    {
        _computer.Disconnect();
        OnDropped();
    }

    private void OnAnswered(byte[] frame)
    {
        _inbox.Add(SLIPUtil.Encode(frame));
        PacketArrived?.Invoke();
        OnBlockReady?.Invoke(this, EventArgs.Empty);
    }

    private void OnDropped()
    {
        if (Interlocked.Exchange(ref _hasEnded, 1) == 1) return;
        _computer.Answered -= OnAnswered;
        _computer.Dropped -= OnDropped;
        _inbox.Close();
        OnDeviceDisconnected?.Invoke(this, _computer.Id);
    }
}
