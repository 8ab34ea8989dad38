using System.Buffers.Binary;

namespace Corvane.DeviceProtocol;

/// <summary>The two generations of link frames, by the number that a link names its own with.</summary>
public static class ConnectionProtocols
{
    public const int DCCP1 = 1;
    public const int DCCP2 = 2;

    /// <summary>The longest diagnostic message that a link frame of either generation can carry.</summary>
    public const int LongestDataGram = ushort.MaxValue - 1;

    /// <summary>Length of the longest packet with its framing. More bytes without an end are no packet.</summary>
    public const int LongestPacket = 2 * (LongestDataGram + 5) + 1;

    /// <summary>The message in a frame from a dive computer; none when it isn't one.</summary>
    public static ILoopbusLinkMessage? ParseMessage(int protocol, ReadOnlySpan<byte> frame)
        => protocol == DCCP2 ? LoopbusLinkMessageDCCP2.Parse(frame) : LoopbusLinkMessageDCCP1.Parse(frame);

    /// <summary>The packet that takes a message to a dive computer.</summary>
    public static byte[] GetProtocolSlipPacket(int protocol, int sourceAddress, int targetAddress, int messageType, byte[] dataGram)
    {
        if (protocol == DCCP2) return SLIPUtil.Encode(new LoopbusLinkMessageDCCP2(sourceAddress, targetAddress, messageType, dataGram).DataGram);
        var frame = new LoopbusLinkMessageDCCP1(sourceAddress, targetAddress, messageType, dataGram).DataGram;
        // Dive computers take the byte of the message type for the length's second one.
        BinaryPrimitives.WriteUInt16LittleEndian(frame.AsSpan(2), (ushort)(dataGram.Length + 1));
        return SLIPUtil.Encode(frame);
    }
}
