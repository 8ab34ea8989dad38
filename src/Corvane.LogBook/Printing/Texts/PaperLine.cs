using System.Text;
using PdfSharp.Drawing;
using SkiaSharp;

namespace Corvane.LogBook.Printing;

/// <summary>A line of letters at its place on the page.</summary>
internal readonly record struct PaperLine(List<PaperLetter> Letters, double X, double Baseline)
{
    /// <summary>Writes lines in black.</summary>
    public static void Write(XGraphics graphics, IEnumerable<PaperLine> lines, double size)
    {
        var others = new List<Stretch>();
        foreach (var stretch in lines.SelectMany(line => line.Split(size)))
        {
            if (stretch.Typeface.CanBeWritten) graphics.DrawString(stretch.Text, stretch.Typeface.ToPdfFont(size), XBrushes.Black, stretch.X, stretch.Baseline);
            else others.Add(stretch);
        }

        if (others.Count > 0) DrawOthers(graphics, others, size);
    }

    /// <summary>Letters that the PDF library has no font for, emoji among them: they are small drawings, and a search still finds them.</summary>
    private static void DrawOthers(XGraphics graphics, List<Stretch> stretches, double size)
    {
        using var ink = new SKPaint();
        var (width, height) = (graphics.PageSize.Width, graphics.PageSize.Height);
        var page = PdfDrawing.Draw(width, height, canvas =>
        {
            foreach (var stretch in stretches)
            {
                using var font = stretch.Typeface.ToFont(size);
                using var text = Set(stretch.Text, font);
                canvas.DrawText(text, (float)stretch.X, (float)stretch.Baseline, ink);
            }
        });
        using var drawing = XPdfForm.FromStream(new MemoryStream(page));
        graphics.DrawImage(drawing, 0, 0, width, height);
    }

    /// <summary>The letters go along: a font may have one sign for several of them, and a search would look for another one.</summary>
    private static SKTextBlob Set(string text, SKFont font)
    {
        var (glyphs, letters) = (font.GetGlyphs(text), Encoding.UTF8.GetBytes(text));
        using var builder = new SKTextBlobBuilder();
        var run = builder.AllocateTextRun(font, glyphs.Length, 0, 0, letters.Length);
        run.SetGlyphs(glyphs);
        run.SetText(letters);
        var start = 0u;
        foreach (var (index, rune) in text.EnumerateRunes().Index())
        {
            run.Clusters[index] = start;
            start += (uint)rune.Utf8SequenceLength;
        }

        return builder.Build()!;
    }

    private IEnumerable<Stretch> Split(double size)
    {
        var x = X;
        for (int start = 0, end; start < Letters.Count; start = end)
        {
            var (typeface, text, width) = (Letters[start].Typeface, new StringBuilder(), 0.0);
            for (end = start; end < Letters.Count && Letters[end].Typeface == typeface; end++)
            {
                text.Append(Letters[end].Rune);
                width += Letters[end].Width;
            }

            yield return new(text.ToString(), typeface, x, Baseline);
            x += size * width;
        }
    }

    /// <summary>Letters in one typeface.</summary>
    private readonly record struct Stretch(string Text, PaperTypeface Typeface, double X, double Baseline);
}
