using System.Buffers.Binary;
using System.Text;

namespace Corvane.TestKit;

/// <summary>
/// One record of a log under construction: values go to their offsets, big-endian, and fail when they don't fit.
/// Bytes that nobody writes keep the filler, so that a reader that looks at them is caught.
/// </summary>
internal sealed class LogRecord
{
    public LogRecord(int length, byte filler, params ReadOnlySpan<byte> mark)
    {
        Bytes = new byte[length];
        Bytes.AsSpan().Fill(filler);
        mark.CopyTo(Bytes);
    }

    public byte[] Bytes { get; }

    /// <summary>One byte each, from the offset on.</summary>
    public LogRecord Byte(int offset, params ReadOnlySpan<int> values)
    {
        foreach (var value in values) Bytes[offset++] = checked((byte)value);
        return this;
    }

    public LogRecord Flag(int offset, bool value) => Byte(offset, value ? 1 : 0);

    /// <summary>The first in the lowest bit.</summary>
    public LogRecord Bits(int offset, params ReadOnlySpan<bool> bits)
    {
        var value = 0;
        for (var i = 0; i < bits.Length; i++) value |= bits[i] ? 1 << i : 0;
        return Byte(offset, value);
    }

    public LogRecord Word(int offset, int value)
    {
        if (value < 0) BinaryPrimitives.WriteInt16BigEndian(Bytes.AsSpan(offset), checked((short)value));
        else BinaryPrimitives.WriteUInt16BigEndian(Bytes.AsSpan(offset), checked((ushort)value));
        return this;
    }

    public LogRecord Quad(int offset, long value)
    {
        if (value < 0) BinaryPrimitives.WriteInt32BigEndian(Bytes.AsSpan(offset), checked((int)value));
        else BinaryPrimitives.WriteUInt32BigEndian(Bytes.AsSpan(offset), checked((uint)value));
        return this;
    }

    /// <summary>A real value in whole steps of a byte.</summary>
    public LogRecord ScaledByte(int offset, double value, double step) => Byte(offset, Steps(value, step));

    /// <summary>A real value in whole steps of a word.</summary>
    public LogRecord ScaledWord(int offset, double value, double step) => Word(offset, Steps(value, step));

    public LogRecord Text(int offset, int length, string text)
    {
        Encoding.Latin1.GetBytes(text.PadRight(length, '\0'), Bytes.AsSpan(offset, length));
        return this;
    }

    public LogRecord Copy(int offset, ReadOnlySpan<byte> bytes)
    {
        bytes.CopyTo(Bytes.AsSpan(offset));
        return this;
    }

    public static int Steps(double value, double step) => checked((int)Math.Round(value / step));
}
