using SkiaSharp;

namespace Corvane.LogBook.Printing;

/// <summary>An installed font that can stand in a PDF: where it lies, its family and which of the family's four styles it is.</summary>
/// <param name="PlainFirst">How far it is from the plain form of its style: a family may have a light and a narrow one beside it.</param>
internal sealed record FontFileInfo(string Path, string FamilyName, FontStyle Style, int PlainFirst)
{
    private const uint OutlinesTable = 0x676C7966; // "glyf"
    private const int RegularWeight = 400;
    private const int BoldWeight = 700;
    private const int BoldFrom = 600;
    private const int NormalWidth = 5;
    private const int StepOfWidth = 100;

    /// <summary>None when it cannot be read, or has no TrueType outlines, without which the PDF library fails.</summary>
    public static FontFileInfo? Load(string path)
    {
        using var typeface = SKTypeface.FromFile(path);
        if (typeface is null || typeface.GetTableSize(OutlinesTable) == 0 || typeface.FamilyName.Length == 0) return null;
        var (isBold, isItalic) = (typeface.FontWeight >= BoldFrom, typeface.FontSlant != SKFontStyleSlant.Upright);
        var distance = Math.Abs(typeface.FontWeight - (isBold ? BoldWeight : RegularWeight)) + StepOfWidth * Math.Abs(typeface.FontWidth - NormalWidth);
        return new(path, typeface.FamilyName, (isBold ? FontStyle.Bold : 0) | (isItalic ? FontStyle.Italic : 0), distance);
    }
}
