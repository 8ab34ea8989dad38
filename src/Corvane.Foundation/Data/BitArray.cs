namespace Corvane.Foundation.Bits;

/// <summary>Reads bytes as a stream of bits, each byte from its most significant bit on.</summary>
public sealed class BitArray(byte[] bytes)
{
    private long _position;

    public long BitsAvailable() => bytes.Length * 8L - _position;

    public bool ReadBit() => Read(1) != 0;

    /// <summary>The next eight bits, wherever in a byte they begin.</summary>
    public byte ReadByte() => (byte)Read(8);

    private int Read(int count)
    {
        if (BitsAvailable() < count)
        {
            LogManager.Trace("Reached end of bit array! ", LogManager.LOGLEVEL.GENERAL);
            throw new EndOfStreamException();
        }

        var (index, used) = Math.DivRem(_position, 8);
        var next = index + 1 < bytes.Length ? bytes[index + 1] : 0;
        _position += count;
        return ((bytes[index] << 8 | next) >> (16 - (int)used - count)) & ((1 << count) - 1);
    }
}
