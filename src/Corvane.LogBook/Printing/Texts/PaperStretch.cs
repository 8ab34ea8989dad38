using System.Text;
using SkiaSharp;

namespace Corvane.LogBook.Printing;

/// <summary>Letters that are written in one go, from left to right.</summary>
internal readonly record struct PaperStretch(List<PaperLetter> Letters, double X, double Baseline, double Size)
{
    public PaperTypeface Typeface => Letters[0].Typeface;

    /// <summary>The glyphs, for letters that have signs.</summary>
    public IEnumerable<ushort> Glyphs => Letters.SelectMany(letter => letter.Sign!.Glyphs).Select(glyph => glyph.Id);

    public static IEnumerable<List<PaperLetter>> Split(List<PaperLetter> letters)
    {
        for (int start = 0, end; start < letters.Count; start = end)
        {
            for (end = start + 1; end < letters.Count && letters[start].StandsWith(letters[end]);) end++;
            yield return letters[start..end];
        }
    }

    /// <summary>The letters in the order in which they were typed.</summary>
    public string Text => string.Concat((Letters[0].IsFromRight ? Letters.AsEnumerable().Reverse() : Letters).Select(letter => letter.Text));

    /// <summary>Sets letters that have signs. The text goes along: who copies or looks for it finds what was typed.</summary>
    public SKTextBlob Set(SKTypeface typeface)
    {
        var isFromRight = Letters[0].IsFromRight;
        var text = Encoding.UTF8.GetBytes(Text);
        using var font = new SKFont(typeface, (float)Size) { Subpixel = true, LinearMetrics = true, Hinting = SKFontHinting.None };
        using var builder = new SKTextBlobBuilder();
        var run = builder.AllocatePositionedTextRun(font, Glyphs.Count(), text.Length);
        text.CopyTo(run.Text);
        var (number, x, place) = (0, 0f, isFromRight ? text.Length : 0);
        foreach (var sign in Letters.Select(letter => letter.Sign!))
        {
            var length = Encoding.UTF8.GetByteCount(sign.Letters);
            if (isFromRight) place -= length;
            foreach (var glyph in sign.Glyphs)
            {
                run.Glyphs[number] = glyph.Id;
                run.Clusters[number] = (uint)place;
                run.Positions[number++] = new((float)Size * (x + glyph.X), (float)Size * glyph.Y);
            }

            if (!isFromRight) place += length;
            x += sign.Width;
        }

        return builder.Build()!;
    }
}
