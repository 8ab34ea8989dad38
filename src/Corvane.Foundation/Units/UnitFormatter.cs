/*
 * Turns depths, durations, dates and pressures into text for the screen, and keeps no state of its
 * own. Depths run through UnitConverter.ConvertDepth and then get a unit from UnitText. Durations
 * given as floating-point numbers first pass through Span, whose rounding settles which hour,
 * minute or second they fall in before any branch looks at them. The plain and the coloured
 * variants share one layout helper, to which the caller passes a function that writes the parts.
 * Texts in colour contain tags, so they suit only a display that reads these.
 */
using System.Globalization;
using static Corvane.Foundation.SettingDefinitions;
using static Corvane.Foundation.UIStandards;

namespace Corvane.Foundation;

/// <summary>Depths, durations and dates as the diver reads them, some with the colour tags of <see cref="UIStandards"/>.</summary>
public static class UnitFormatter
{
    public static string GetLengthUnitString(LengthUnits destinationUnits) => UnitText((int)destinationUnits, METERS, FEET);

    public static string GetWeightUnitString(int destinationUnitIndex) => UnitText(destinationUnitIndex, "kg", "lbs");

    public static string GetVolumeUnitString(int destinationUnitIndex) => UnitText(destinationUnitIndex, "L", "cu ft");

    public static string GetVolumeFlowUnitString(int destinationUnitIndex) => UnitText(destinationUnitIndex, "L/min", "cu ft/min");

    /// <summary>
    /// Number and unit are joined without a space; the format string decides the decimals.
    /// </summary>
    public static string FormatDepth(float numberValue, LengthUnits sourceUnits, LengthUnits destinationUnits, string numberFormatString)
        => DepthNumber(numberValue, sourceUnits, destinationUnits, numberFormatString) + GetLengthUnitString(destinationUnits);

    /// <summary>A depth that is in <paramref name="units"/> already.</summary>
    public static string FriendlyDepthWithUIStandardsFrom(double value, LengthUnits units)
        => ApplyValueColour(((float)value).ToString("0.0", CultureInfo.CurrentCulture)) + ApplyUnitsColour(FriendlyLengthUnit(units));

    /// <summary>
    /// Fixes the units now and takes the value later, for callers that need a formatter of one
    /// argument.
    /// </summary>
    public static Func<double, string> GetFriendlyDepthWithUIStandardsFrom(LengthUnits units)
        => value => FriendlyDepthWithUIStandardsFrom(value, units);

    /// <summary>
    /// The tags of the unit are nested inside those of the value here, whereas
    /// FriendlyDepthWithUIStandardsFrom sets the two side by side.
    /// </summary>
    public static string GetDepthStringInColour(float depth, LengthUnits diveLogLengthUnit, LengthUnits settingsLengthUnit)
        => ApplyValueColour(DepthNumber(depth, diveLogLengthUnit, settingsLengthUnit, "0.0") + ApplyUnitsColour(GetLengthUnitString(settingsLengthUnit)));

    /// <summary>"26h 0min", "5min 30s", "5min", "45s".</summary>
    public static string FriendlyTimeFromSeconds(double seconds)
    {
        var span = Span(seconds);
        // From one hour on the seconds are dropped: 3659 s reads "1h 0min".
        return span.TotalHours >= 1
            ? $"{WholeHours(span)}h {span.Minutes}min"
            : UnderAnHour(seconds, (number, unit) => $"{number}{unit}");
    }

    /// <summary>As <see cref="FriendlyTimeFromSeconds"/>, in colour and with days.</summary>
    public static string FriendlyTimeFromSecondsWithUIStandards(double seconds)
    {
        // Has to come before Span, because a TimeSpan cannot hold this value and the conversion
        // would throw an OverflowException.
        if (seconds == double.MaxValue) return "NAN";
        var span = Span(seconds);
        if (span.TotalHours < 1) return UnderAnHour(seconds, Part);
        // Hours holds only 0 to 23 here, since whole days get a part of their own: 93600 s reads
        // "1d 2h 0min", where FriendlyTimeFromSeconds gives "26h 0min".
        var time = $"{Part(span.Hours, "h")} {Part(span.Minutes, "min")}";
        return span.TotalDays < 1 ? time : $"{Part(span.Days, "d")} {time}";

        static string Part(int number, string unit) => ApplyValueColour($"{number}") + ApplyUnitsColour(unit);
    }

    /// <summary>"1h 05min" or "45min".</summary>
    public static string GetFormattedTimeString(double diveTimeInSeconds) => DiveTime(diveTimeInSeconds, unit => unit);

    public static string GetFormattedTimeInColour(double diveTimeInSeconds) => DiveTime(diveTimeInSeconds, ApplyUnitsColour);

    /// <summary>From 45 days on just ">45 days".</summary>
    public static string GetSurfaceIntervalStringInColour(float minutes)
    {
        var interval = Span(minutes * 60d);
        // The limit is 64800 minutes; one minute less still reads "44d 23h 59min".
        return interval.TotalDays >= 45
            ? $"{ApplyValueColour(">45")} {ApplyUnitsColour("days")}"
            : FriendlyTimeFromSecondsWithUIStandards(interval.TotalSeconds);
    }

    /// <summary>"01h 02m".</summary>
    public static string FormatTimeFromSeconds(double seconds)
    {
        var span = Span(seconds);
        // Days are counted into the hours and seconds are cut off, not rounded: 93779 s reads "26h
        // 02m".
        return $"{WholeHours(span):00}h {span.Minutes:00}m";
    }

    /// <summary>"01:02:05", with whole days "1.01:02:05".</summary>
    public static string FormatTimeFromMs(double milliseconds)
    {
        var span = Span(milliseconds / 1000);
        // Built again from whole parts to drop the milliseconds, because "c" would otherwise
        // append a fraction of seven digits. 3725999 ms therefore reads "01:02:05".
        return new TimeSpan(span.Days, span.Hours, span.Minutes, span.Seconds).ToString("c", CultureInfo.InvariantCulture);
    }

    /// <summary>"01:02:05", with whole days "1.01:02:05".</summary>
    public static string SecondsToIsoTime(int timeInSeconds) => TimeSpan.FromSeconds(timeInSeconds).ToString("c", CultureInfo.InvariantCulture);

    /// <summary>"01:02:05"; whole days are left out.</summary>
    public static string SecondsToIsoTime(double timeInSeconds) => Span(timeInSeconds).ToString(@"hh\:mm\:ss", CultureInfo.InvariantCulture);

    /// <summary>"2026-08-01". The separator of some cultures carries a mark that would put the parts into another order.</summary>
    public static string FormatDateString(DateTime value, DateTimeUnits dateFormat) => value.ToString(
        dateFormat switch
        {
            DateTimeUnits.YMD => "yyyy-MM-dd",
            DateTimeUnits.MDY => "MM/dd/yyyy",
            _ => "dd/MM/yyyy",
        },
        CultureInfo.CurrentCulture).Replace("\u200F", "", StringComparison.Ordinal).Replace("\u200E", "", StringComparison.Ordinal);

    /// <summary>
    /// Any value but AMPM gives the 24-hour clock. The colon in the format stands for the time
    /// separator of the culture, so it may come out as another character.
    /// </summary>
    public static string FormatTime(DateTime time, TimeUnits timeUnits)
        => time.ToString(timeUnits == TimeUnits.AMPM ? "h:mm tt" : "H:mm", CultureInfo.CurrentCulture);

    public static string FormatDateTimeString(DateTime value, TimeUnits units, DateTimeUnits dateFormat)
        => $"{FormatDateString(value, dateFormat)} {FormatTime(value, units)}";

    /// <summary>"Sat, 2026 August 01 9:30 AM": day and month in the language of the texts, the time as this machine writes it.</summary>
    public static string FormatLongDateTimeString(DateTime value, TimeUnits units, DateTimeUnits dateFormat)
    {
        var date = value.ToString(
            dateFormat switch
            {
                DateTimeUnits.YMD => "ddd, yyyy MMMM dd",
                DateTimeUnits.MDY => "ddd, MMMM dd yyyy",
                _ => "ddd, dd MMMM yyyy",
            },
            LocalizeHelper.CurrentCulture);
        return $"{date} {FormatTime(value, units)}";
    }

    /// <summary>
    /// How long ago <paramref name="time"/> was, seen from <paramref name="startTime"/> or else from now; both local.
    /// Counts whole units only: 13 days ago is one week ago.
    /// </summary>
    public static string ToRelativeFriendlyTime(DateTime time, DateTime? startTime = null)
    {
        // Subtracting DateTime values ignores their Kind, so a UTC time passed in here would shift
        // the result by the zone's offset without any error.
        var span = (startTime ?? DateTime.Now) - time;
        // The first arm that fits wins, so the order from small to large matters. Each later arm
        // starts where its unit reaches 1, so no text says 0. A time in the future gives a
        // negative span and lands in the first arm. Months count as 30 days and years as 365: 29
        // days are 4 weeks, 364 days are 12 months.
        return span switch
        {
            { TotalSeconds: < 60 } => LocalizeHelper.Get("datetime_numbers/ago_seconds"),
            { TotalMinutes: < 60 } => Ago(span.TotalMinutes, "datetime_numbers/ago_minute", "datetime_numbers/f_ago_minutes"),
            { TotalHours: < 24 } => Ago(span.TotalHours, "datetime_numbers/ago_hour", "datetime_numbers/f_ago_hours"),
            { TotalDays: < 7 } => Ago(span.TotalDays, "datetime_numbers/ago_day", "datetime_numbers/f_ago_days"),
            { TotalDays: < 30 } => Ago(span.TotalDays / 7, "datetime_numbers/ago_week", "datetime_numbers/f_ago_weeks"),
            { TotalDays: < 365 } => Ago(span.TotalDays / 30, "datetime_numbers/ago_month", "datetime_numbers/f_ago_months"),
            _ => Ago(span.TotalDays / 365, "datetime_numbers/ago_year", "datetime_numbers/f_ago_years"),
        };

        // The cast cuts the fraction off, so 119 minutes, 1.98 hours, take the singular text.
        static string Ago(double number, string one, string many) => (int)number == 1 ? LocalizeHelper.Get(one) : LocalizeHelper.Format(many, (int)number);
    }

    /// <summary>
    /// Zero and negative pressures count as not known and show dashes without a unit. G7 keeps up
    /// to seven significant digits, so 1013.25 appears in full.
    /// </summary>
    public static string GetSurfacePressure(float surfacePressuremBar) => surfacePressuremBar <= 0
        ? ApplyValueColour("--")
        : ApplyValueColour(surfacePressuremBar.ToString("G7", CultureInfo.CurrentCulture) + " ") + ApplyUnitsColour("mBar");

    /// <summary>
    /// An index other than 0 or 1 gives no unit instead of an exception.
    /// </summary>
    private static string UnitText(int index, string metric, string imperial) => index switch
    {
        0 => metric,
        1 => imperial,
        _ => "",
    };

    /// <summary>
    /// The casts rely on LengthUnits having 0 for metric and 1 for imperial, as ConvertDepth and
    /// UnitText read them.
    /// </summary>
    private static string DepthNumber(float depth, LengthUnits source, LengthUnits destination, string format)
        => UnitConverter.ConvertDepth(depth, (int)source, (int)destination).ToString(format, CultureInfo.CurrentCulture);

    /// <summary>
    /// Expects less than an hour, which both callers check first, as whole hours would be lost
    /// here.
    /// </summary>
    private static string UnderAnHour(double seconds, Func<int, string, string> part)
    {
        var span = Span(seconds);
        // Tests the raw number, so exactly 0 goes on to read "0min", while 0.0004 rounds to an
        // empty span and reads "0s".
        if (span.Minutes < 1 && seconds != 0) return part(span.Seconds, "s");
        var minutes = part(span.Minutes, "min");
        return span.Seconds < 1 ? minutes : $"{minutes} {part(span.Seconds, "s")}";
    }

    /// <summary>Seconds are left out: 40 s reads "min".</summary>
    private static string DiveTime(double seconds, Func<string, string> unit)
    {
        var span = Span(seconds);
        // Minutes are padded only behind hours: 3900 s reads "1h 05min", 300 s "5min".
        return span.TotalHours >= 1
            ? $"{WholeHours(span):#}{unit("h")} {span.Minutes:00}{unit("min")}"
            : $"{span.Minutes:#}{unit("min")}";
    }

    /// <summary>
    /// TotalHours includes the days, which Hours leaves out: 1 day and 2 hours give 26, not 2.
    /// </summary>
    private static int WholeHours(TimeSpan span) => (int)span.TotalHours;

    /// <summary>Rounded to whole milliseconds, so that 59.9996 s is a minute.</summary>
    private static TimeSpan Span(double seconds) => TimeSpan.FromMilliseconds(Math.Round(seconds * 1000, MidpointRounding.AwayFromZero));
}
