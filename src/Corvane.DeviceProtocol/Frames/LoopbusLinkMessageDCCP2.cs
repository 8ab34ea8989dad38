namespace Corvane.DeviceProtocol;

/// <summary>The link frame of the second generation.</summary>
/// <remarks>
/// <code>
/// 0      source address
/// 1      target address
/// 2      message type
/// 3-4    length of the data
/// 5 …    data, at least one byte
/// </code>
/// </remarks>
public sealed class LoopbusLinkMessageDCCP2(int sourceAddress, int targetAddress, int messageType, byte[] data) : ILoopbusLinkMessage
{
    public byte[] Data => data;

    public int MessageType => messageType;

    public byte[] DataGram =>
        [(byte)sourceAddress, (byte)targetAddress, (byte)messageType, (byte)(data.Length >> 8), (byte)data.Length, .. data];

    public static LoopbusLinkMessageDCCP2? Parse(ReadOnlySpan<byte> frame)
        => frame is [var source, var target, var type, var high, var low, .. { Length: > 0 } data] && ((high << 8) | low) <= data.Length
            ? new(source, target, type, data[..((high << 8) | low)].ToArray())
            : null;
}
