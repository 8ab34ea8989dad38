using System.Globalization;

namespace Corvane.Foundation;

/// <summary>Times as stored and sent: Unix seconds, epoch milliseconds and file-safe dates.</summary>
/// <remarks>The first argument of <c>From…</c> and <c>…ToDateTime</c> only makes them callable on a date.</remarks>
public static class DateTimeExtensions
{
    public const string YEAR_MONTH_DAY = "yyyy-MM-dd";

    /// <summary>The clock time as it stands, of no particular time zone.</summary>
    public static DateTime FromUnixTimeStamp(this DateTime _, uint timeStamp)
        => Unspecified(DateTime.UnixEpoch.AddSeconds(timeStamp));

    public static DateTime FromUnixTime(this long unixTime) => DateTime.UnixEpoch.AddSeconds(unixTime);

    /// <summary>Whole seconds; a time of no particular zone counts as local. Before 1970 it is 0.</summary>
    public static uint ToUnixTimeStamp(this DateTime dateTime)
        => (uint)Math.Clamp(SecondsSinceEpoch(dateTime.ToUniversalTime()), 0, uint.MaxValue);

    /// <summary>Whole seconds of the clock time as it stands, whatever its time zone.</summary>
    public static uint ToLocalUnixTimeStamp(this DateTime dateTime) => unchecked((uint)SecondsSinceEpoch(dateTime));

    public static DateTime RemoveMs(this DateTime dateTime) => dateTime.AddTicks(-(dateTime.Ticks % TimeSpan.TicksPerSecond));

    /// <summary>
    /// The time for what replaces something of this time: now, but a second later at least, even if this time came from a clock that was
    /// ahead. There is none after the last second of all time, which some write for "never". Then it begins anew at now.
    /// </summary>
    public static DateTime Next(this DateTime replaced, DateTime now)
        => replaced.RemoveMs() is var former && (former == DateTime.MaxValue.RemoveMs() || now >= former.AddSeconds(1)) ? now : former.AddSeconds(1);

    public static string ToFileSafeDate(this DateTime dateTime)
        => dateTime.ToString(YEAR_MONTH_DAY, CultureInfo.InvariantCulture);

    /// <summary>Counts the clock time as it stands, so pass a UTC time.</summary>
    public static long EpochTotalMilliseconds(this DateTime dateTime)
        => (dateTime - DateTime.UnixEpoch).Ticks / TimeSpan.TicksPerMillisecond;

    /// <summary>The UTC clock time, its kind left unspecified.</summary>
    public static DateTime EpochMsToDateTime(this DateTime _, long epochMilliseconds)
        => Unspecified(DateTime.UnixEpoch.AddMilliseconds(epochMilliseconds));

    private static long SecondsSinceEpoch(DateTime dateTime)
        => (dateTime.RemoveMs() - DateTime.UnixEpoch).Ticks / TimeSpan.TicksPerSecond;

    private static DateTime Unspecified(DateTime dateTime) => DateTime.SpecifyKind(dateTime, DateTimeKind.Unspecified);
}
