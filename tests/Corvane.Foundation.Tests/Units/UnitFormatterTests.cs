/*
 * Checks the texts that UnitFormatter makes of durations, depths, pressures and dates. Its results
 * can depend on the current culture, so the constructor sets en-US and Dispose puts the former one
 * back; xUnit makes a new instance for each case, and single tests set another culture in between.
 * Where only the words matter, Plain takes the colour tags out before the comparison.
 */
using System.Globalization;
using System.Text.RegularExpressions;
using static Corvane.Foundation.SettingDefinitions;

namespace Corvane.Foundation.Tests;

public sealed partial class UnitFormatterTests : IDisposable
{
    private readonly CultureInfo _former = CultureInfo.CurrentCulture;

    public UnitFormatterTests() => CultureInfo.CurrentCulture = CultureInfo.GetCultureInfo("en-US");

    /// <summary>
    /// Rounding comes before the split into units, so 59.9996 s is 1min and not 60s. 93,900 s are
    /// 26 hours and 300 s: 26h 5min, or 1d 2h 5min in the form with days.
    /// </summary>
    [Theory]
    [InlineData(0, "0min", "0min")]
    [InlineData(59, "59s", "59s")]
    [InlineData(59.9996, "1min", "1min")]
    [InlineData(60, "1min", "1min")]
    [InlineData(61, "1min 1s", "1min 1s")]
    [InlineData(3600, "1h 0min", "1h 0min")]
    [InlineData(86_400, "24h 0min", "1d 0h 0min")]
    [InlineData(93_900, "26h 5min", "1d 2h 5min")]
    public void Durations_read_as_divers_say_them(double seconds, string plain, string withDays)
    {
        Assert.Equal(plain, UnitFormatter.FriendlyTimeFromSeconds(seconds));
        Assert.Equal(withDays, Plain(UnitFormatter.FriendlyTimeFromSecondsWithUIStandards(seconds)));
    }

    /// <summary>
    /// A value far beyond what a TimeSpan can hold gives a text and no exception.
    /// </summary>
    [Fact]
    public void An_unknown_duration_is_no_number() => Assert.Equal("NAN", UnitFormatter.FriendlyTimeFromSecondsWithUIStandards(double.MaxValue));

    /// <summary>
    /// Under a minute only the unit is left, without a number. Minutes get two digits after an
    /// hour, and hours run on past 24: 25 × 3600 + 600 s is 25h 10min.
    /// </summary>
    [Theory]
    [InlineData(0, "min")]
    [InlineData(40, "min")]
    [InlineData(2_700, "45min")]
    [InlineData(3_660, "1h 01min")]
    [InlineData(25 * 3600 + 600, "25h 10min")]
    [InlineData(48 * 3600 + 600, "48h 10min")]
    public void Dive_times_show_whole_hours_and_minutes(double seconds, string expected)
    {
        Assert.Equal(expected, UnitFormatter.GetFormattedTimeString(seconds));
        Assert.Equal(expected, Plain(UnitFormatter.GetFormattedTimeInColour(seconds)));
    }

    /// <summary>
    /// 45 days are 45 × 1440 = 64,800 minutes, and the limit itself already gets the text for
    /// longer intervals.
    /// </summary>
    [Theory]
    [InlineData(64_800f, ">45 days")]
    [InlineData(64_799f, "44d 23h 59min")]
    public void A_surface_interval_ends_at_45_days(float minutes, string expected)
        => Assert.Equal(expected, Plain(UnitFormatter.GetSurfaceIntervalStringInColour(minutes)));

    [Fact]
    public void Clock_forms_keep_or_drop_whole_days()
    {
        // The literal's type picks the overload: the whole number keeps the day in front, the
        // double drops it.
        Assert.Equal("1.01:00:00", UnitFormatter.SecondsToIsoTime(90_000));
        Assert.Equal("01:00:00", UnitFormatter.SecondsToIsoTime(90_000d));
        // Fractions of a second are cut towards zero: 3,725.4 s end in 05, and -1.5 s become -1.
        Assert.Equal("01:02:05", UnitFormatter.FormatTimeFromMs(3_725_400));
        Assert.Equal("-00:00:01", UnitFormatter.FormatTimeFromMs(-1_500));
        Assert.Equal("25h 00m", UnitFormatter.FormatTimeFromSeconds(90_000));
    }

    [Fact]
    public void Depths_round_half_up_and_show_their_unit()
    {
        // 12.25 is exact as a float and so a true half: rounding up gives 12.3, rounding to even
        // would give 12.2.
        Assert.Equal("12.3m", UnitFormatter.FormatDepth(12.25f, LengthUnits.Metric, LengthUnits.Metric, "0.0"));
        Assert.Equal("32.8ft", UnitFormatter.FormatDepth(10f, LengthUnits.Metric, LengthUnits.Imperial, "0.0"));
        Assert.Equal("<color=#E8E8E8>0.5</color><color=#00FFFF>ft</color>", UnitFormatter.GetFriendlyDepthWithUIStandardsFrom(LengthUnits.Imperial)(0.5));
        Assert.Equal("<color=#E8E8E8>0.5<color=#00FFFF>m</color></color>", UnitFormatter.GetDepthStringInColour(0.5f, LengthUnits.Metric, LengthUnits.Metric));
        Assert.Equal("0.0m", Plain(UnitFormatter.GetDepthStringInColour(0f, LengthUnits.Metric, LengthUnits.Metric)));
    }

    [Theory]
    [InlineData(1013f, "1013 mBar")]
    [InlineData(1013.25f, "1013.25 mBar")]
    [InlineData(0f, "--")]
    [InlineData(-1f, "--")]
    public void A_surface_pressure_not_above_zero_is_unknown(float pressure, string expected)
        => Assert.Equal(expected, Plain(UnitFormatter.GetSurfacePressure(pressure)));

    /// <summary>
    /// Values that the settings do not know fall back to day first and the 24-hour clock.
    /// </summary>
    [Theory]
    [InlineData(DateTimeUnits.YMD, TimeUnits.AMPM, "2026-03-01 2:05 PM", "Sun, 2026 March 01 2:05 PM")]
    [InlineData(DateTimeUnits.MDY, TimeUnits.HRS24, "03/01/2026 14:05", "Sun, March 01 2026 14:05")]
    [InlineData((DateTimeUnits)9, (TimeUnits)9, "01/03/2026 14:05", "Sun, 01 March 2026 14:05")]
    public void Dates_follow_the_settings(DateTimeUnits date, TimeUnits time, string shortForm, string longForm)
    {
        var moment = new DateTime(2026, 3, 1, 14, 5, 0);
        Assert.Equal(shortForm, UnitFormatter.FormatDateTimeString(moment, time, date));
        Assert.Equal(longForm, UnitFormatter.FormatLongDateTimeString(moment, time, date));
    }

    [Fact]
    public void The_long_date_speaks_the_language_of_the_texts()
    {
        // German names would give So and März here; the names of day and month must not follow the
        // current culture.
        CultureInfo.CurrentCulture = CultureInfo.GetCultureInfo("de-DE");
        var text = UnitFormatter.FormatLongDateTimeString(new DateTime(2026, 3, 1, 14, 5, 0), TimeUnits.HRS24, DateTimeUnits.YMD);
        Assert.Equal("Sun, 2026 March 01 14:05", text);
    }

    [Fact]
    public void A_date_stays_in_order_where_its_separator_turns_the_direction()
    {
        // In a .NET date format, / stands for the culture's separator. The comparison goes by
        // character, so an invisible direction mark in the separator would fail it.
        CultureInfo.CurrentCulture = CultureInfo.GetCultureInfo("ar-EG");
        Assert.Equal("15/11/2026", UnitFormatter.FormatDateString(new(2026, 11, 15), DateTimeUnits.DMY));
    }

    [Fact]
    public void Years_are_those_of_the_dive_computers_in_every_culture() => Assert.All(CultureInfo.GetCultures(CultureTypes.AllCultures), culture =>
    {
        // Some cultures count years by another calendar, such as the Thai one, where 2026 is 2569,
        // and some calendars cannot express the year 1. The last check is for cultures whose minus
        // sign is not the ASCII one.
        CultureInfo.CurrentCulture = ScreenCulture.Of(culture);
        Assert.Equal("0001-01-01", UnitFormatter.FormatDateString(DateTime.MinValue, DateTimeUnits.YMD));
        Assert.Equal("2026-05-03", UnitFormatter.FormatDateString(new(2026, 5, 3), DateTimeUnits.YMD));
        Assert.Equal("-2", $"{-2}");
    });

    /// <summary>
    /// Units are cut, not rounded: 119 s is 1 minute, 13 days are 1 week, 729 days 1 year. A single
    /// unit has a term of its own, and a moment 5 s in the future still reads as seconds ago.
    /// </summary>
    [Theory]
    [InlineData(-5, "ago_seconds", 0)]
    [InlineData(59, "ago_seconds", 0)]
    [InlineData(119, "ago_minute", 1)]
    [InlineData(120, "f_ago_minutes", 2)]
    [InlineData(13 * 86_400, "ago_week", 1)]
    [InlineData(29 * 86_400, "f_ago_weeks", 4)]
    [InlineData(59 * 86_400, "ago_month", 1)]
    [InlineData(729 * 86_400, "ago_year", 1)]
    [InlineData(730 * 86_400, "f_ago_years", 2)]
    public void Past_moments_count_whole_units(int secondsAgo, string term, int number)
    {
        var now = new DateTime(2026, 3, 1, 14, 5, 0);
        Assert.Equal(LocalizeHelper.Format("datetime_numbers/" + term, number), UnitFormatter.ToRelativeFriendlyTime(now.AddSeconds(-secondsAgo), now));
    }

    public void Dispose() => CultureInfo.CurrentCulture = _former;

    private static string Plain(string coloured) => Tags().Replace(coloured, "");

    [GeneratedRegex("</?color[^>]*>")]
    private static partial Regex Tags();
}
