/*
 * Links a test to a simulated dive computer without a radio: sent bytes pass through a receive
 * buffer to the computer, and its answers wait in an inbox until ReadFrameAsync takes them.
 */
using Corvane.Connector;
using Corvane.DeviceProtocol;

namespace Corvane.TestKit;

/// <summary>A link that carries whole packets to a simulated dive computer and back.</summary>
public sealed class SimulatedLink(SimulatedDiveComputer computer) : SimulatedConnection(computer.Id, computer), IDeviceDataLink
{
    private readonly LoopbusDccp2ReceiveBuffer _sent = new();
    private readonly PacketInbox _inbox = new();

    public event EventHandler<string>? OnDeviceDisconnected;
    public event EventHandler? OnBlockReady;

    public int ConnectionProtocol => Computer!.ConnectionProtocol;

    public Task<DataLinkSendResult> SendAsync(byte[] packet) => Task.FromResult(new DataLinkSendResult { Success = Send(_sent.OnData(packet)) });

    public Task<DataLinkReadResult<byte[]>> ReadFrameAsync(int timeout) => _inbox.Read(timeout);

    public ILoopbusLinkMessage? ParseMessage(byte[] frame) => ConnectionProtocols.ParseMessage(ConnectionProtocol, frame);

    protected override void HearPacket(byte[] packet, bool isCut)
    {
        // A packet that was cut goes no further, so neither a reader nor a subscriber of
        // OnBlockReady learns of it.
        if (isCut) return;
        _inbox.Add(packet);
        OnBlockReady?.Invoke(this, EventArgs.Empty);
    }

    protected override void HearEnd()
    {
        _inbox.Close();
        OnDeviceDisconnected.Raise(this, Address);
    }
}
