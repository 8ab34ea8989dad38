using System.Globalization;

namespace Corvane.LogBook.Uddf;

/// <summary>Dates and times in UDDF files. The format wants them as in "2026-05-03T09:12:40", but not all programs know.</summary>
internal static class UddfDates
{
    private const string Format = "yyyy-MM-ddTHH:mm:ssK";

    private static DateTimeFormatInfo Order => new() { ShortDatePattern = IsDayFirst() ? "dd/MM/yyyy" : "MM/dd/yyyy" };

    /// <summary>UTC when the text says so, else the time that the clock showed, whatever offset follows it.</summary>
    public static DateTime? Read(string text)
    {
        var moment = ReadMoment(text);
        return moment is { Kind: DateTimeKind.Local } && DateTimeOffset.TryParse(text, Order, DateTimeStyles.AllowWhiteSpaces, out var clock) ? clock.DateTime : moment;
    }

    /// <summary>
    /// The date in UTC, in the machine's zone when the text has an offset, or else in no particular zone. "03/07/2026" is read in the
    /// diver's own order of day and month, but never by another calendar than the format's.
    /// </summary>
    public static DateTime? ReadMoment(string text)
    {
        const DateTimeStyles styles = DateTimeStyles.AllowWhiteSpaces | DateTimeStyles.RoundtripKind | DateTimeStyles.NoCurrentDateDefault;
        if (DateTime.TryParseExact(text, Format, CultureInfo.InvariantCulture, DateTimeStyles.RoundtripKind, out var date)) return date;
        // A time without a date gets the year 1.
        return DateTime.TryParse(text.Trim().TrimEnd('T'), Order, styles, out date) && date.Year > 1 ? date : null;
    }

    public static string Write(DateTime date) => date.ToString(Format, CultureInfo.InvariantCulture);

    /// <summary>The time that a clock showed in this machine's zone.</summary>
    /// <param name="isClockTime">The date is already a clock's, even if it claims to be UTC.</param>
    public static DateTime ToClockTime(DateTime date, bool isClockTime)
        => DateTime.SpecifyKind(date.Kind == DateTimeKind.Utc && !isClockTime ? date.ToLocalTime() : date, DateTimeKind.Unspecified);

    private static bool IsDayFirst()
    {
        var pattern = CultureInfo.CurrentCulture.DateTimeFormat.ShortDatePattern;
        return Settings.DateFormat switch
        {
            SettingDefinitions.DateTimeUnits.DMY => true,
            SettingDefinitions.DateTimeUnits.MDY => false,
            _ => pattern.IndexOf('d', StringComparison.Ordinal) < pattern.IndexOf('M', StringComparison.Ordinal),
        };
    }
}
