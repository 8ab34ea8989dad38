using System.Globalization;
using System.Text.RegularExpressions;

namespace Corvane.Foundation;

/// <summary>
/// Date-times as a table keeps them: text in whole seconds without a zone. Older installations wrote them in their
/// diver's own format, so reading tries one way after the other.
/// </summary>
public static partial class StoredDateTime
{
    public static string Write(DateTime value) => value.ToString("yyyy-MM-dd HH:mm:ss", CultureInfo.InvariantCulture);

    public static DateTime Read(string text)
    {
        // A text with a zone becomes UTC; like every stored time it then carries no kind.
        if (DateTime.TryParse(text, CultureInfo.InvariantCulture, DateTimeStyles.AdjustToUniversal, out var value))
            return DateTime.SpecifyKind(value, DateTimeKind.Unspecified);

        var culture = CultureInfo.CurrentCulture;
        return DateTime.TryParse(text, culture, out value)
            || DateTime.TryParseExact(text, "yyyy-MM-dd HH.mm.ss", culture, DateTimeStyles.AllowWhiteSpaces, out value)
                ? value
                : ReadTolerantly(text);
    }

    public static string fixShortValue(string value) => value.Length == 1 ? "0" + value : value;

    /// <summary>Year, month, day, hour, minute, second and perhaps "p.m.", whatever stands between them; taken as UTC.</summary>
    private static DateTime ReadTolerantly(string text)
    {
        try
        {
            var parts = Separators().Split(text.ToLowerInvariant().Replace("m.", "m").Replace(". ", ""));
            var year = parts[0].Length == 2 ? DateTime.Now.Year.ToString("0000", CultureInfo.InvariantCulture) : parts[0];
            var hour = parts[3];
            if (parts.Length > 6 && parts[6].Contains('p') && int.Parse(hour, CultureInfo.InvariantCulture) is var afternoon and not 12)
                hour = (afternoon + 12).ToString(CultureInfo.InvariantCulture);

            var utc = $"{year}-{fixShortValue(parts[1])}-{fixShortValue(parts[2])}"
                + $"T{fixShortValue(hour)}:{fixShortValue(parts[4])}:{fixShortValue(parts[5])}.000Z";
            return DateTime.Parse(utc, CultureInfo.InvariantCulture, DateTimeStyles.AdjustToUniversal).ToLocalTime();
        }
        catch (Exception ex) when (ex is FormatException or OverflowException or IndexOutOfRangeException)
        {
            throw new FormatException($"Date Time format exception. DateTimeFormat[{text}] invalid", ex);
        }
    }

    [GeneratedRegex(@"[:.,\/ t-]")]
    private static partial Regex Separators();
}
