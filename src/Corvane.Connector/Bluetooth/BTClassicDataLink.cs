/*
 * Turns the byte stream of a serial line into packets that can be read one at a time. A loop
 * started by the constructor feeds what arrives to the receive buffer and puts finished packets
 * into the inbox, from which ReadFrameAsync takes them. The loop ends when the line gives null or
 * an empty piece.
 */
using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>The link to a dive computer that is connected by its serial port.</summary>
internal sealed class BTClassicDataLink : IDiveComputerDataLink
{
    private readonly ISerialLine _line;
    private readonly LoopbusDccp2ReceiveBuffer _received = new();
    private readonly PacketInbox _inbox = new();

    public BTClassicDataLink(ISerialLine line)
    {
        _line = line;
        // Listen starts reading before it first yields, so _line must be set by now.
        _ = Listen();
    }

    public event EventHandler<string>? OnDeviceDisconnected;
    public event EventHandler? OnBlockReady;

    public int ConnectionProtocol => ConnectionProtocols.DCCP1;

    public async Task<DataLinkSendResult> SendAsync(byte[] packet) => await _line.Write(packet).ConfigureAwait(false)
        ? new() { Success = true }
        : new() { ErrorCode = LinkStatusCode.DIVE_COMPUTER_DISCONNECTED, ErrorMessage = LocalizeHelper.Get("dc_bt/connection_interrupted") };

    public Task<DataLinkReadResult<byte[]>> ReadFrameAsync(int timeout) => ReadFrameAsync(timeout, CancellationToken.None);

    public Task<DataLinkReadResult<byte[]>> ReadFrameAsync(int timeout, CancellationToken cancellation) => _inbox.Read(timeout, cancellation);

    public ILoopbusLinkMessage? ParseMessage(byte[] frame) => ConnectionProtocols.ParseMessage(ConnectionProtocol, frame);

    private async Task Listen()
    {
        while (await _line.Read().ConfigureAwait(false) is { Length: > 0 } piece)
        {
            foreach (var packet in _received.OnData(piece))
            {
                // The packet goes in before the event, so that a handler finds it there. Handlers
                // run inside the loop and hold up the next read.
                _inbox.Add(packet);
                OnBlockReady?.Invoke(this, EventArgs.Empty);
            }
        }

        _inbox.Close();
        OnDeviceDisconnected.Raise(this, _line.Address);
    }
}
