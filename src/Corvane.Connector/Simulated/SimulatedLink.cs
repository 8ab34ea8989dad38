/*
 * Joins a simulated dive computer to callers that work with whole packets, through IDeviceDataLink
 * or IRadioLink, which share one inbox. What is sent goes through a receive buffer to the
 * computer; answers land in the inbox, where a read takes them, and are announced by events.
 */
using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>A link that carries whole packets to a simulated dive computer and back.</summary>
public sealed class SimulatedLink(SimulatedDiveComputer computer) : SimulatedConnection(computer), IDeviceDataLink, IRadioLink
{
    private readonly LoopbusDccp2ReceiveBuffer _sent = new();
    private readonly PacketInbox _inbox = new();

    public event EventHandler<string>? OnDeviceDisconnected;
    public event EventHandler? OnBlockReady;
    public event Action? PacketArrived;

    public int ConnectionProtocol => Computer.ConnectionProtocol;

    public Task<DataLinkSendResult> SendAsync(byte[] packet) => Task.FromResult(Send(_sent.OnData(packet)));

    public Task<DataLinkReadResult<byte[]>> ReadFrameAsync(int timeout) => _inbox.Read(timeout);

    public ILoopbusLinkMessage? ParseMessage(byte[] frame) => ConnectionProtocols.ParseMessage(ConnectionProtocol, frame);

    Task<DataLinkSendResult> IRadioLink.Send(byte[] packet) => SendAsync(packet);

    Task<DataLinkReadResult<byte[]>> IRadioLink.Read(int timeout, CancellationToken cancellation) => _inbox.Read(timeout, cancellation);

    protected override void HearPacket(byte[] packet)
    {
        // Added before the events are raised, so that a handler that reads at once finds the
        // packet.
        _inbox.Add(packet);
        PacketArrived.Raise();
        OnBlockReady?.Invoke(this, EventArgs.Empty);
    }

    protected override void HearEnd()
    {
        // Closed first, so that handlers of the event meet an inbox that has already ended.
        _inbox.Close();
        OnDeviceDisconnected.Raise(this, Computer.Id);
    }
}
