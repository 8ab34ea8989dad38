using System.Collections.Concurrent;
using System.Diagnostics.CodeAnalysis;
using System.Text;
using PdfSharp.Drawing;
using SkiaSharp;

namespace Corvane.LogBook.Printing;

/// <summary>One of the fonts that the letters of a printed text come from. Measures are fractions of its size.</summary>
[SuppressMessage("Design", "CA1001", Justification = "Typefaces are kept for as long as the program runs.")]
internal sealed class PaperTypeface
{
    private readonly ConcurrentDictionary<int, float> _widths = [];
    private readonly SKFont _font;
    private readonly string? _family;
    private readonly Lazy<bool> _canBeWritten;
    private readonly Lazy<PaperScript> _script;

    /// <param name="family">Its name for the PDF library; none when that doesn't know it.</param>
    public PaperTypeface(SKTypeface typeface, string? family)
    {
        _family = family;
        _canBeWritten = new(TryPdfFont);
        _script = new(() => new(typeface));
        _font = new(typeface, size: 1) { Subpixel = true, LinearMetrics = true, Hinting = SKFontHinting.None };
        var metrics = _font.Metrics;
        (Ascent, LineHeight) = (-metrics.Ascent, metrics.Descent - metrics.Ascent + metrics.Leading);
    }

    /// <summary>Whether the PDF library writes in this font. To find out costs memory for good, as it keeps every font it has seen.</summary>
    public bool CanBeWritten => _canBeWritten.Value;

    public float Ascent { get; }

    public float LineHeight { get; }

    public bool Has(Rune letter) => _font.ContainsGlyph(letter.Value);

    public float GetWidth(Rune letter) => _widths.GetOrAdd(letter.Value, static (code, font) => font.MeasureText(char.ConvertFromUtf32(code)), _font);

    /// <summary>Gives neighbouring letters the shapes that they have together in their script.</summary>
    public IEnumerable<PaperLetter> Join(IReadOnlyList<PaperLetter> letters) => _script.Value.Join(letters);

    public XFont ToPdfFont(double size) => new(_family!, size, XFontStyleEx.Regular, XPdfFontOptions.UnicodeDefault);

    /// <summary>The font with only the glyphs that a document uses. Fonts other than TrueType stay whole.</summary>
    public SKTypeface ForDocument(IEnumerable<ushort> glyphs) => CanBeWritten ? LeanFont.Make(_font.Typeface, glyphs) : _font.Typeface;

    private bool TryPdfFont()
    {
        try
        {
            return _family is not null && ToPdfFont(size: 1).Height > 0;
        }
        catch (Exception ex)
        {
            LogManager.Trace($"Nothing can be printed in the font {_family}: {ex}", LogManager.LOGLEVEL.WARNING);
            return false;
        }
    }
}
