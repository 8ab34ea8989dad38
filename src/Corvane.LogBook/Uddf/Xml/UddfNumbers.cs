using System.Globalization;

namespace Corvane.LogBook.Uddf;

/// <summary>Numbers as XML has them, in every culture the same. What is infinite or no number at all tells nothing.</summary>
internal static class UddfNumbers
{
    public static float? ReadSingle(ReadOnlySpan<char> text)
        => float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var number) && float.IsFinite(number) ? number : null;

    public static double? ReadDouble(ReadOnlySpan<char> text)
        => double.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var number) && double.IsFinite(number) ? number : null;

    /// <summary>Seven digits, or nine when these are needed to read the same number again.</summary>
    public static string Write(float number)
    {
        var text = number.ToString("G7", CultureInfo.InvariantCulture);
        return float.Parse(text, CultureInfo.InvariantCulture) == number ? text : number.ToString("G9", CultureInfo.InvariantCulture);
    }

    public static string Write(double number) => number.ToString("G15", CultureInfo.InvariantCulture);
}
