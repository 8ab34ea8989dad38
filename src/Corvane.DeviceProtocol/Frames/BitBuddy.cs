using System.Buffers.Binary;
using System.Numerics;

namespace Corvane.DeviceProtocol;

/// <summary>Big-endian numbers, of four bytes or of no more than they need. 0 needs none.</summary>
public static class BitBuddy
{
    public static int BitLength(uint value) => 32 - BitOperations.LeadingZeroCount(value);

    public static int ByteLength(uint value) => (BitLength(value) + 7) / 8;

    /// <param name="length">1 to 4.</param>
    public static uint ToUint(ReadOnlySpan<byte> bytes, int index, int length)
    {
        uint value = 0;
        foreach (var part in bytes.Slice(index, length)) value = (value << 8) | part;
        return value;
    }

    public static byte[] ToQuad(uint value)
    {
        var bytes = new byte[4];
        BinaryPrimitives.WriteUInt32BigEndian(bytes, value);
        return bytes;
    }

    public static byte[] ToShortest(uint value) => ToQuad(value)[^ByteLength(value)..];
}
