using System.Collections.Concurrent;
using SkiaSharp;

namespace Corvane.LogBook.Graph;

/// <summary>A stretch of a text in one font and colour; without a colour it has that of the text around it.</summary>
internal readonly record struct InterText(string Text, SKFont Font, string? Colour)
{
    private static readonly SKTypeface Inter = SKTypeface.FromFile(Path.Combine(FileUtil.ShippedFolder, "Inter-Regular.ttf")) ?? SKTypeface.Default;
    private static readonly ConcurrentDictionary<(SKTypeface, float, bool), SKFont> Fonts = [];

    public float Width { get; } = Font.MeasureText(Text);

    /// <summary>
    /// Sets a text with colour tags in the screen's font, without a window. Letters that this lacks come from the machine's fonts.
    /// </summary>
    public static List<InterText> Set(string text, double size, bool isBold)
    {
        var inter = GetFont(Inter, size, isBold);
        var stretches = new List<InterText>();
        foreach (var run in DisplayText.Read(text))
        {
            if (inter.ContainsGlyphs(run.Text))
            {
                stretches.Add(new(run.Text, inter, run.Colour));
                continue;
            }

            stretches.AddRange(run.Text.EnumerateRunes().Select(rune => new InterText(
                rune.ToString(),
                inter.ContainsGlyph(rune.Value) ? inter : GetFont(SKFontManager.Default.MatchCharacter(rune.Value) ?? Inter, size, isBold),
                run.Colour)));
        }

        return stretches;
    }

    public static SKFontMetrics Metrics(double size) => GetFont(Inter, size, isBold: false).Metrics;

    private static SKFont GetFont(SKTypeface typeface, double size, bool isBold) => Fonts.GetOrAdd(
        (typeface, (float)size, isBold), _ => new SKFont(typeface, (float)size) { Subpixel = true, Embolden = isBold });
}
