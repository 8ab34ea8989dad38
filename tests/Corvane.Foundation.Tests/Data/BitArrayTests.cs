/*
 * Checks that BitArray reads bits from the highest of each byte down, keeps one position for
 * single bits and whole bytes, and throws at the end.
 */
using Corvane.Foundation.Bits;

namespace Corvane.Foundation.Tests;

public class BitArrayTests
{
    [Fact]
    public void Bits_come_from_the_top_and_a_byte_may_begin_anywhere()
    {
        var bits = new BitArray([0b1010_0101, 0b0000_1111, 0b1100_0000]);

        Assert.Equal([true, false, true], new[] { bits.ReadBit(), bits.ReadBit(), bits.ReadBit() });
        // Starts at the fourth bit: 0_0101 from the first byte, then 000 from the second.
        Assert.Equal(0b0010_1000, bits.ReadByte());
        Assert.Equal(0b0111_1110, bits.ReadByte());
        // 24 bits less 3 single ones and two bytes leave 5, too few for another byte.
        Assert.Equal(5, bits.BitsAvailable());
        Assert.Throws<EndOfStreamException>(() => bits.ReadByte());
    }

    [Fact]
    public void The_last_bit_can_be_read_and_no_more()
    {
        var bits = new BitArray([1]);

        Assert.Equal(1, bits.ReadByte());
        Assert.Throws<EndOfStreamException>(() => bits.ReadBit());
    }
}
