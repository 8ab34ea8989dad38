using PdfSharp.Drawing;
using SkiaSharp;

namespace Corvane.LogBook.Printing;

/// <summary>A page that dives are printed on. All that is drawn on it is there once it is disposed.</summary>
internal sealed class PaperPage(XGraphics graphics) : IDisposable
{
    private readonly List<PaperStretch> _drawings = [];

    public XGraphics Graphics => graphics;

    /// <summary>
    /// Draws the letters that the PDF library can't write, which are missing before. They come for all pages in one go, so that the
    /// document has each of their fonts once. A search finds these letters like all others.
    /// </summary>
    public static void DrawLetters(IEnumerable<PaperPage> pages)
    {
        var drawn = pages.Where(page => page._drawings.Count > 0).ToList();
        if (drawn.Count == 0) return;
        var fonts = drawn.SelectMany(page => page._drawings).GroupBy(stretch => stretch.Typeface)
            .ToDictionary(font => font.Key, font => font.Key.ForDocument(font.SelectMany(stretch => stretch.Glyphs).Distinct()));
        var file = PdfDrawing.Draw(drawn.Select(page => (page.Graphics.PageSize, (Action<SKCanvas>)(canvas => page.Draw(canvas, fonts)))));
        using var drawings = XPdfForm.FromStream(new MemoryStream(file));
        foreach (var (index, page) in drawn.Index())
        {
            drawings.PageIndex = index;
            page.Graphics.DrawImage(drawings, new XRect(page.Graphics.PageSize));
        }
    }

    /// <summary>Writes the line in black.</summary>
    public void Write(PaperLine line, double size)
    {
        foreach (var stretch in line.Split(size))
        {
            if (stretch.Letters[0].Sign is not null) _drawings.Add(stretch);
            else graphics.DrawString(stretch.Text, stretch.Typeface.ToPdfFont(size), XBrushes.Black, stretch.X, stretch.Baseline);
        }
    }

    public void Dispose() => graphics.Dispose();

    private void Draw(SKCanvas canvas, Dictionary<PaperTypeface, SKTypeface> fonts)
    {
        using var ink = new SKPaint();
        foreach (var stretch in _drawings)
        {
            using var text = stretch.Set(fonts[stretch.Typeface]);
            canvas.DrawText(text, (float)stretch.X, (float)stretch.Baseline, ink);
        }
    }
}
