using System.Globalization;
using System.Text.RegularExpressions;

namespace Corvane.LogBook.Printing;

/// <summary>Draws what is known of a dive into the fields of a page.</summary>
internal static partial class AnnotationDrawFunctions
{
    private const double FONT_SIZE_REDUCTION_STEP = 0.25;
    private const double LineStep = 1;

    /// <summary>How much of a field's width a line may fill.</summary>
    private const float WidthOfLine = 0.95f;

    /// <param name="fontNameOverride">The font that the diver picked; the empty name leaves the field its own.</param>
    /// <returns>What went wrong, for the report; empty when the whole text was drawn.</returns>
    public static string DrawTextForField(PaperPage page, FormField field, string value, string fontNameOverride)
    {
        var (family, size) = GetFontFromField(field, fontNameOverride);
        var text = new PaperText(field.IsMultiLine ? value : value.ReplaceLineEndings(" "), PaperFont.Get(family));
        var isParagraph = field.IsOnlyMultiLine || (field.IsMultiLine && (text.HasLineBreaks || !FitsOnLine(text, size, field)));
        var isWhole = isParagraph
            ? text.DrawParagraph(page, field.Rect, FitFontToFieldHeight(text, size, field))
            : text.DrawLine(page, field.Rect, FitFontToFieldWidth(text, size, field), field.Alignment ?? 0);
        return isWhole ? "" : $"{nameof(DrawTextForField)}[{field.Title}]: The text is too long for its field";
    }

    /// <summary>The font that the template wishes, unless the diver picked one. Without a wish it is the one that ships with the program.</summary>
    public static (string Family, double Size) GetFontFromField(FormField field, string fontNameOverride)
    {
        var font = FontOfField().Match(field.Font ?? "");
        var isSized = double.TryParse(font.Groups["size"].Value, NumberStyles.Float, CultureInfo.InvariantCulture, out var size) && size is > 1 and <= PdfConstants.LargestFontSize;
        return (fontNameOverride.Length > 0 ? fontNameOverride : font.Groups["name"].Value, isSized ? size : PdfConstants.DEFAULT_FONT_SIZE);
    }

    public static double FitFontToFieldWidth(PaperText text, double size, FormField field)
    {
        while (!FitsOnLine(text, size, field) && size > PdfConstants.MIN_FONT_SIZE) size -= LineStep;
        return size;
    }

    public static double FitFontToFieldHeight(PaperText text, double size, FormField field)
    {
        while (text.GetHeight(size, field.Rect.Width) > field.Rect.Height && size > PdfConstants.MIN_FONT_SIZE) size -= FONT_SIZE_REDUCTION_STEP;
        return size;
    }

    private static bool FitsOnLine(PaperText text, double size, FormField field) => text.GetWidth(size) < WidthOfLine * field.Rect.Width;

    /// <summary>Finds name and size in a font such as "/Helv 12 Tf 0 g". A colour may also stand before them.</summary>
    [GeneratedRegex(@"/(?<name>[^\s/]+)\s+((?<size>\S+)\s+)?Tf\b")]
    private static partial Regex FontOfField();
}
