/*
 * Reads a field's font string from both ends: font name and size are its first two parts, the
 * colour its last ones. What can't be read becomes a default instead of an error, and only a
 * missing string gives no font at all. The remaining methods carry alignment, font and size over
 * to the types and units that drawing needs.
 */
using System.Globalization;
using PdfSharp.Drawing;
using SkiaSharp;

namespace Corvane.LogBook.Printing;

// Turns the look that a field asks for into fonts, colours and alignments of the drawing libraries.
internal static partial class AnnotationDrawFunctions
{
    /// <summary>Short names in a PDF for the standard fonts that every PDF reader has.</summary>
    private static readonly Dictionary<string, (string Family, string Style)> StandardFonts = new()
    {
        ["Helv"] = ("Helvetica", ""),
        ["HeBo"] = ("Helvetica", "Bold"),
        ["HeOb"] = ("Helvetica", "Italic"),
        ["HeBO"] = ("Helvetica", "Bold,Italic"),
        ["Cour"] = ("Courier New", ""),
        ["CourierNew"] = ("Courier New", ""),
        ["CoBo"] = ("Courier New", "Bold"),
        ["CoOb"] = ("Courier New", "Italic"),
        ["CoBO"] = ("Courier New", "Bold,Italic"),
        ["TiRo"] = ("Times", ""),
        ["TiBo"] = ("Times", "Bold"),
        ["TiIt"] = ("Times", "Italic"),
        ["TiBI"] = ("Times", "Bold,Italic"),
        ["Symb"] = ("Symbol", ""),
    };

    /// <param name="font">As a field has it, such as "/Helv 12 Tf 0 g".</param>
    public static XFont? FontFromPdfFont(string? font)
    {
        if (font is null) return null;
        // PDFsharp asks the resolver for font files, so it has to be in place before a font is
        // made.
        FontPickerData.InitFontResolver();
        // A string that does not begin with a name and a number, such as "0 g /Helv 12 Tf",
        // becomes Arial at 10.
        var (name, size) = font.Split(' ') is [var first, var second, ..] && double.TryParse(second, NumberStyles.Float, CultureInfo.InvariantCulture, out var read)
            ? (first.Replace("/", "", StringComparison.Ordinal), read)
            : ("Arial", PdfConstants.DEFAULT_FONT_SIZE);
        if (size == 0) size = PdfConstants.MAX_FONT_SIZE;
        var (family, style) = name.Split(',', 2) is [var own, var ownStyle] ? (own, ownStyle) : (name, "");
        // Case matters here: "HeBo" is bold, "HeBO" bold and italic. A match replaces the style,
        // too.
        if (StandardFonts.TryGetValue(family, out var standard)) (family, style) = standard;
        try
        {
            // The style travels in the name, as "Helvetica,Bold", while the style argument stays
            // regular.
            return new(style.Length == 0 ? family : $"{family},{style}", size, XFontStyleEx.Regular, XPdfFontOptions.WinAnsiDefault);
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The font {name} is not used: {ex}", LogManager.LOGLEVEL.WARNING);
            return new("Helvetica", size);
        }
    }

    /// <summary>The colour that stands at the end of a field's font; black when it can't be read.</summary>
    public static XBrush BrushFromPdfFont(string font)
    {
        var parts = font.Split(' ');
        // "/Helv 12 Tf 1 0 0 rg" gives 1, 0, 0 and thus red; "0.5 g" gives three times 127.
        double[] levels = parts switch
        {
            [.., var grey, "g"] => [Level(grey), Level(grey), Level(grey)],
            [_, .., var red, var green, var blue, "rg"] => [Level(red), Level(green), Level(blue)],
            _ => [double.NaN],
        };
        // This test also keeps the single NaN of an unknown colour from being indexed as three
        // levels.
        return levels.Any(double.IsNaN) ? XBrushes.Black : new XSolidBrush(XColor.FromArgb((int)(levels[0] * 255), (int)(levels[1] * 255), (int)(levels[2] * 255)));

        static double Level(string text) => double.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var level) && level is >= 0 and <= 1 ? level : double.NaN;
    }

    /// <summary>
    /// Changes the format it is given and returns the same object; null or an unknown number leaves
    /// it as it was.
    /// </summary>
    public static XStringFormat AdjustFormat(XStringFormat format, int? alignment)
    {
        if (alignment is >= 0 and <= 2) format.Alignment = alignment switch { 0 => XStringAlignment.Near, 1 => XStringAlignment.Center, _ => XStringAlignment.Far };
        return format;
    }

    public static SKFont XFontToSystemDrawingFont(XFont font) => new(SKTypeface.FromFamilyName(font.Name2), (float)font.Size);

    public static (int Width, int Height) GetFieldPixelSize(FormField field) => ((int)field.Rect.Width, (int)field.Rect.Height);
}
