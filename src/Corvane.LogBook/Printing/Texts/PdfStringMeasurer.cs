/*
 * Adds up a text's height line by line, taking the library's own measure for a line that fits and
 * a count of wrapped rows for a wider one.
 */
using PdfSharp.Drawing;

namespace Corvane.LogBook.Printing;

/// <summary>The room that a text takes in one font of the PDF library, broken at blanks only.</summary>
internal static class PdfStringMeasurer
{
    public static XSize MeasurePdfStringWithNewLines(XGraphics graphics, string? content, XFont font, double maxWidth)
    {
        if (string.IsNullOrEmpty(content)) return default;
        var lineSpacing = font.FontFamily.GetLineSpacing(font.Style);
        // Font design units become the size's units here: with a height of 12, spacing 1200,
        // ascent 900 and descent 200, the leading is 12 * 100 / 1200 = 1.
        var leading = font.GetHeight() * (lineSpacing - font.FontFamily.GetCellAscent(font.Style) - font.FontFamily.GetCellDescent(font.Style)) / lineSpacing;
        var size = default(XSize);
        foreach (var line in content.ReplaceLineEndings("\n").Split('\n'))
        {
            var room = graphics.MeasureString(line, font);
            if (room.Width > maxWidth) room = new(maxWidth, font.GetHeight() * GetSplittedLineCount(graphics, line, font, maxWidth));
            size = new(Math.Max(size.Width, room.Width), size.Height + room.Height + leading);
        }

        return size;
    }

    public static int GetSplittedLineCount(XGraphics graphics, string content, XFont font, double maxWidth)
    {
        var count = 1;
        var line = "";
        foreach (var word in content.Split(' ').Select(word => word.Length == 0 ? " " : word))
        {
            var longer = line.Length == 0 ? word : $"{line} {word}";
            var fits = graphics.MeasureString(longer, font).Width <= maxWidth;
            // With words 40 wide, blanks 5 and room for 100, two words take 85, the third would
            // make 130, so it opens row 2.
            if (!fits) count++;
            line = fits ? longer : word;
        }

        return count;
    }
}
