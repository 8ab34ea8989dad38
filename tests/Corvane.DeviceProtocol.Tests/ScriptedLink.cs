/*
 * Stands in for a device link in tests and works without any device. SendAsync notes the packet,
 * strips SLIP and header, and hands the bare request to Answer; the replies go through Say into
 * the inbox, from which ReadFrameAsync takes them. A test can also call Say by itself, for a reply
 * that comes late or unasked.
 */
namespace Corvane.DeviceProtocol.Tests;

/// <summary>A link whose other end says what the test wants it to say.</summary>
internal sealed class ScriptedLink(int protocol = ConnectionProtocols.DCCP2) : IDeviceDataLink
{
    private readonly PacketInbox _inbox = new();

    public event EventHandler<string>? OnDeviceDisconnected;

    public event EventHandler? OnBlockReady;

    public int ConnectionProtocol => protocol;

    /// <summary>The messages that answer a request.</summary>
    public Func<byte[], byte[][]> Answer { get; set; } = _ => [];

    /// <summary>All requests so far, without frames.</summary>
    public List<byte[]> Requests { get; } = [];

    public List<byte[]> Packets { get; } = [];

    /// <summary>How long each read was ready to wait.</summary>
    public List<int> Timeouts { get; } = [];

    public ILoopbusLinkMessage? ParseMessage(byte[] frame) => ConnectionProtocols.ParseMessage(protocol, frame);

    public Task<DataLinkSendResult> SendAsync(byte[] packet)
    {
        Packets.Add(packet);
        // The header has five bytes in DCCP2 and four in DCCP1. A packet that does not decode or
        // is shorter than that throws here, which fails the test.
        var request = SLIPUtil.Decode(packet)![(protocol == ConnectionProtocols.DCCP2 ? 5 : 4)..];
        Requests.Add(request);
        // Replies are in the inbox before the sending ends. An empty array means silence.
        foreach (var reply in Answer(request)) Say(reply);
        return Task.FromResult(new DataLinkSendResult { Success = true });
    }

    public Task<DataLinkReadResult<byte[]>> ReadFrameAsync(int timeout)
    {
        var read = _inbox.Read(timeout);
        Timeouts.Add(timeout);
        return read;
    }

    public void Say(params byte[] message)
    {
        _inbox.Add(SLIPUtil.Encode(protocol == ConnectionProtocols.DCCP2
            ? new LoopbusLinkMessageDCCP2(1, 0xFF, 0, message).DataGram
            : new LoopbusLinkMessageDCCP1(1, 0xFF, 0, message).DataGram));
        // Raised after the packet is stored, so that a handler which reads at once finds it.
        OnBlockReady?.Invoke(this, EventArgs.Empty);
    }

    public void Disconnect()
    {
        // Closing ends the waiting reads, but packets already held can still be read.
        _inbox.Close();
        OnDeviceDisconnected?.Invoke(this, "A1");
    }
}
