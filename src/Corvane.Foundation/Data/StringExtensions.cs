using System.Globalization;
using System.Text;

namespace Corvane.Foundation;

public static class StringExtensions
{
    /// <summary>At most <paramref name="length"/> characters from <paramref name="start"/> on, however short the text is.</summary>
    public static string SmartSubString(this string? text, int start, int length)
        => text is null || start >= text.Length ? "" : text.Substring(start, Math.Clamp(length, 0, text.Length - start));

    /// <summary>The form in which product names are compared: "Varrow 2" is "varrow2".</summary>
    public static string ToMinComparable(this string? text) => text?.ToLowerInvariant().Replace(" ", "") ?? "";

    public static int IntTryParseOrDefault(this string? text, int defaultValue)
        => int.TryParse(text, CultureInfo.CurrentCulture, out var number) ? number : defaultValue;

    /// <summary>Fills the placeholders {0}, {1}, … of a text for the screen.</summary>
    public static string EFormat(this string text, params object?[] args) => string.Format(CultureInfo.CurrentCulture, text, args);

    /// <summary>Compresses the text and writes the result in Base64, so that it can travel inside JSON.</summary>
    public static string ToCompressedString(this string text)
        => Convert.ToBase64String(CompressedBlob.Pack(Encoding.UTF8.GetBytes(text), blockSize: 1));

    /// <summary>The empty text when the compressed one is damaged.</summary>
    public static string FromCompressedString(this string? compressedText)
    {
        try
        {
            return Encoding.UTF8.GetString(CompressedBlob.Unpack(Convert.FromBase64String(compressedText!)));
        }
        catch (Exception e)
        {
            LogManager.Trace("Exception in StringExtensions.FromCompressedString() -- " + e.Message, LogManager.LOGLEVEL.ERROR);
            return "";
        }
    }
}
