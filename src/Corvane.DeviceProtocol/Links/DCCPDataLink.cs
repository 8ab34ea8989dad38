/*
 * Cuts each outgoing packet with the profile's chunker and writes the chunks to the channel in
 * turn. Incoming notifications go through the profile's receive buffer, and the packets it
 * completes wait in an inbox that ReadFrameAsync empties. The constructor subscribes to the
 * channel, so packets collect even while nobody reads.
 */
namespace Corvane.DeviceProtocol;

/// <summary>The link over a channel that carries only small pieces. It lasts until the channel reports the disconnection.</summary>
public sealed class DCCPDataLink : IDiveComputerDataLink
{
    private readonly DccpDataLinkProfile _profile;
    private readonly PacketInbox _inbox = new();

    public DCCPDataLink(DccpDataLinkProfile profile)
    {
        _profile = profile;
        profile.Channel.DataReceived += OnDataReceived;
        profile.Channel.DeviceDisconnected += OnChannelDeviceDisconnected;
    }

    public event EventHandler<string>? OnDeviceDisconnected;

    public event EventHandler? OnBlockReady;

    public int ConnectionProtocol => _profile.ConnectionProtocol;

    /// <summary>One of <see cref="ConnectionKinds"/>.</summary>
    public int ConnectionKind => _profile.ConnectionKind;

    public ILoopbusLinkMessage? ParseMessage(byte[] frame) => ConnectionProtocols.ParseMessage(ConnectionProtocol, frame);

    public Task<DataLinkReadResult<byte[]>> ReadFrameAsync(int timeout) => ReadFrameAsync(timeout, CancellationToken.None);

    public Task<DataLinkReadResult<byte[]>> ReadFrameAsync(int timeout, CancellationToken cancellation) => _inbox.Read(timeout, cancellation);

    public async Task<DataLinkSendResult> SendAsync(byte[] packet)
    {
        Logger.Debug("BtleDccpDataLink.Send: " + packet.ToHexString());
        var chunks = _profile.ChunkData(packet, _profile.Channel.MaxBlockSize);
        // DCCP1 gives no chunks above 255 slices: at an MTU of 23 each carries 18 bytes, so 4590
        // is the longest packet.
        if (chunks.Count == 0) return new() { ErrorCode = 13, ErrorMessage = "[DataLink] Data Not Chunked" };
        foreach (var chunk in chunks)
        {
            var written = await _profile.Channel.WriteAsync(chunk);
            // The first failed write ends the packet: later chunks stay unsent and the caller gets
            // the channel's own error.
            if (!written.Success) return written;
        }

        return new() { Success = true };
    }

    /// <summary>The channel brings one notification at a time.</summary>
    private void OnDataReceived(object? channel, byte[] notification)
    {
        Logger.Spam("BtleDccpDataLink.OnData: " + notification.ToHexString());
        var packets = _profile.ReceiveBuffer.OnData(notification);
        foreach (var packet in packets) _inbox.Add(packet);
        // Raised once per packet, but only after all of them are in the inbox, so a handler can
        // already read the later ones.
        foreach (var _ in packets) OnBlockReady?.Invoke(this, EventArgs.Empty);
    }

    private void OnChannelDeviceDisconnected(object? channel, string deviceId)
    {
        _profile.Channel.DataReceived -= OnDataReceived;
        _profile.Channel.DeviceDisconnected -= OnChannelDeviceDisconnected;
        // Closed before the event is raised: a waiting reader fails at once with code 10, while
        // packets already received stay readable.
        _inbox.Close();
        OnDeviceDisconnected.Raise(this, deviceId);
    }
}
