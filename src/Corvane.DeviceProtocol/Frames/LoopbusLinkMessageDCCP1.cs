namespace Corvane.DeviceProtocol;

/// <summary>The link frame of the first generation.</summary>
/// <remarks>
/// <code>
/// 0      source address
/// 1      target address
/// 2      length of the data + 1
/// 3      message type
/// 4 …    data
/// </code>
/// </remarks>
public sealed class LoopbusLinkMessageDCCP1(int sourceAddress, int targetAddress, int messageType, byte[] data) : ILoopbusLinkMessage
{
    public byte[] Data => data;

    public int MessageType => messageType;

    public int SourceAddress => sourceAddress;

    public byte[] DataGram => [(byte)sourceAddress, (byte)targetAddress, (byte)(data.Length + 1), (byte)messageType, .. data];

    public static LoopbusLinkMessageDCCP1? Parse(ReadOnlySpan<byte> frame)
        => frame is [var source, var target, > 0 and var length, var type, .. var data] && length - 1 <= data.Length
            ? new(source, target, type, data[..(length - 1)].ToArray())
            : null;
}
