namespace Corvane.DeviceProtocol;

/// <summary>The UTC offsets that the firmware of dive computers with a world clock knows. UTC itself is none of them.</summary>
public static class HessikSupportedTimezone
{
    private static readonly HashSet<TimeSpan> Version6 =
    [
        .. Enumerable.Range(-11, 11).Select(Hours),
        .. Enumerable.Range(1, 13).Select(Hours),
        new(3, 30, 0), new(4, 30, 0), new(5, 30, 0), new(5, 45, 0), new(8, 30, 0),
    ];

    private static readonly HashSet<TimeSpan> Version7 = [.. Version6, new(-3, -30, 0), new(6, 30, 0), new(9, 30, 0)];

    public static bool IsThisTimeZoneSupportedv6(TimeSpan utcOffset) => Version6.Contains(utcOffset);

    public static bool IsThisTimeZoneSupportedv7(TimeSpan utcOffset) => Version7.Contains(utcOffset);

    /// <summary>
    /// The standard time to tell a dive computer, which adds an hour in summer. So its clock is right also where summer is half an hour,
    /// as on Lord Howe.
    /// </summary>
    public static TimeSpan GetStandardOffset(TimeSpan utcOffset, bool isSummer) => isSummer ? utcOffset - Hours(1) : utcOffset;

    private static TimeSpan Hours(int hours) => TimeSpan.FromHours(hours);
}
