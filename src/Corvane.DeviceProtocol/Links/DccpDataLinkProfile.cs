namespace Corvane.DeviceProtocol;

/// <param name="packet">What is to be cut.</param>
/// <param name="mtu">The link's.</param>
/// <returns>The chunks in their order; none when the packet can't be sent.</returns>
public delegate IReadOnlyList<byte[]> ChunkDataDelegate(byte[] packet, int mtu);

/// <summary>A channel to a dive computer and how packets travel on it.</summary>
/// <param name="ConnectionProtocol">One of <see cref="ConnectionProtocols"/>.</param>
/// <param name="ConnectionKind">One of <see cref="ConnectionKinds"/>.</param>
public sealed record DccpDataLinkProfile(
    IDataLinkChannel Channel, IChunkedReceiveBuffer ReceiveBuffer, ChunkDataDelegate ChunkData, int ConnectionProtocol, int ConnectionKind)
{
    public static DccpDataLinkProfile Dccp1(IDataLinkChannel channel, int connectionKind)
        => new(channel, new LoopbusDccp1ReceiveBuffer(), LoopbusDccp1Chunker.ChunkForMtu, ConnectionProtocols.DCCP1, connectionKind);

    public static DccpDataLinkProfile Dccp2(IDataLinkChannel channel, int connectionKind)
        => new(channel, new LoopbusDccp2ReceiveBuffer(), LoopbusDccp2Chunker.ChunkData, ConnectionProtocols.DCCP2, connectionKind);
}
