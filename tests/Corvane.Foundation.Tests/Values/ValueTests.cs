/*
 * Checks small value helpers: the combining of hash codes, the padding of bytes and the kind of a
 * time from outside. The alias keeps the name HashCode from meaning System.HashCode.
 */
using HashCode = Corvane.Foundation.Hashing.HashCode;

namespace Corvane.Foundation.Tests;

public class ValueTests
{
    /// <summary>
    /// The result is 33 × h1, xor h2: 1 and 2 give 33 ^ 2 = 35. 3,300,000,000 does not fit an int
    /// and wraps by 2^32 to -994,967,296.
    /// </summary>
    [Theory]
    [InlineData(1, 2, 35)]
    [InlineData(-1, 0, -33)]
    [InlineData(100_000_000, 0, -994_967_296)]
    public void Hash_codes_combine_and_wrap(int h1, int h2, int combined) => Assert.Equal(combined, HashCode.CombineHashCodes(h1, h2));

    [Fact]
    public void A_list_counts_like_one_item()
    {
        var code = HashCode.Of(5);
        // A list is combined on its own first and then added as one item. An empty list counts
        // like a null item, while a null list changes nothing.
        Assert.Equal(code.And(HashCode.CombineHashCodes(1, 2)), code.AndEach([1, 2]));
        Assert.Equal(code.And<string?>(null), code.AndEach<int>([]));
        Assert.Equal(code, code.AndEach<int>(null));
    }

    [Theory]
    [InlineData(3, new byte[] { 1, 2, 3, 0, 0 })]
    [InlineData(6, new byte[] { 1, 2, 3, 4, 5 })]
    public void Bytes_are_padded_or_cut(int length, byte[] padded)
        => Assert.Equal(padded, PaddingUtil.PadBytes(new byte[] { 1, 2, 3, 4, 5, 6 }.AsSpan(0, length), 5));

    [Fact]
    public void A_time_from_outside_that_says_no_kind_is_already_utc()
    {
        // The hour stays 10 in whatever time zone the test runs, as nothing is converted from
        // local time.
        var utc = DateTimeUtility.HandleDateTimeKindForUtcFromExternalSource(new(2024, 7, 1, 10, 0, 0));
        Assert.Equal((10, DateTimeKind.Utc), (utc.Hour, utc.Kind));
    }
}
