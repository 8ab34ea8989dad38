/*
 * Checks conversions between DateTime and Unix time, above all what they do with fractions,
 * out-of-range values and Kind. Two tests run in the Tokyo time zone, where a mix-up of local time
 * and UTC shifts the result by nine hours.
 */
using Corvane.TestKit;

namespace Corvane.Foundation.Tests;

public class DateTimeExtensionsTests
{
    private static readonly DateTime Any = new(2020, 1, 1);

    /// <summary>
    /// Earlier than 1970 gives 0, beyond 32 bits gives the maximum, and 1.9 seconds are cut to 1,
    /// not rounded.
    /// </summary>
    [Theory]
    [InlineData("1969-12-31T23:59:59Z", 0u)]
    [InlineData("1970-01-01T00:00:01.9Z", 1u)]
    [InlineData("2020-01-01T00:00:00Z", 1_577_836_800u)]
    [InlineData("2200-01-01T00:00:00Z", uint.MaxValue)]
    public void Unix_seconds_are_cut_to_what_32_bits_hold(string utc, uint expected)
        => Assert.Equal(expected, DateTime.Parse(utc, null, System.Globalization.DateTimeStyles.RoundtripKind).ToUnixTimeStamp());

    [Fact]
    public void Unix_seconds_take_a_time_of_no_zone_as_local_and_give_one_back_as_it_stands()
    {
        using var tokyo = new LocalTimeZone("Asia/Tokyo");

        // Midnight in Tokyo comes nine hours before midnight UTC, so 32,400 seconds are taken off.
        // ToLocalUnixTimeStamp ignores zone and Kind and reads the clock time as it stands.
        Assert.Equal(1_577_836_800 - TimeZoneInfo.Local.GetUtcOffset(Any).TotalSeconds, Any.ToUnixTimeStamp());
        Assert.Equal(1_577_836_800u, Any.ToLocalUnixTimeStamp());
        Assert.Equal(1_577_836_800u, DateTime.SpecifyKind(Any, DateTimeKind.Utc).ToLocalUnixTimeStamp());

        var read = Any.FromUnixTimeStamp(1_577_836_800);
        Assert.Equal((Any, DateTimeKind.Unspecified), (read, read.Kind));
        var utc = 1_577_836_800L.FromUnixTime();
        Assert.Equal((Any, DateTimeKind.Utc), (utc, utc.Kind));
    }

    [Fact]
    public void Epoch_milliseconds_come_back_whatever_the_time_zone()
    {
        using var tokyo = new LocalTimeZone("Asia/Tokyo");

        var read = Any.EpochMsToDateTime(1_600_000_000_123);
        Assert.Equal((new DateTime(2020, 9, 13, 12, 26, 40, 123), DateTimeKind.Unspecified), (read, read.Kind));
        // 9999 ticks are just under a millisecond and are dropped; before the epoch the cut also
        // goes towards zero, giving 0 and not -1.
        Assert.Equal(1_600_000_000_123, read.AddTicks(9999).EpochTotalMilliseconds());
        Assert.Equal(0, DateTime.UnixEpoch.AddTicks(-9999).EpochTotalMilliseconds());
    }

    [Fact]
    public void Dropped_milliseconds_leave_the_rest()
    {
        var time = new DateTime(2020, 1, 2, 12, 34, 56, 789, DateTimeKind.Local).AddTicks(1).RemoveMs();
        Assert.Equal((new DateTime(2020, 1, 2, 12, 34, 56), DateTimeKind.Local), (time, time.Kind));
    }
}
