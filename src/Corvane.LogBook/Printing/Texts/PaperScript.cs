using System.Diagnostics.CodeAnalysis;
using System.Runtime.InteropServices;
using HarfBuzzSharp;
using SkiaSharp;
using Buffer = HarfBuzzSharp.Buffer;

namespace Corvane.LogBook.Printing;

/// <summary>The rules of a font for scripts whose letters join, or change beside others.</summary>
[SuppressMessage("Design", "CA1001", Justification = "It is kept for as long as its typeface, which is for good.")]
internal sealed class PaperScript
{
    private readonly Font _font;
    private readonly float _unitsPerEm;

    public PaperScript(SKTypeface typeface)
    {
        var file = typeface.OpenStream(out var index);
        using var face = new Face(ToBlob(file), index);
        _unitsPerEm = face.UnitsPerEm;
        _font = new(face);
        _font.SetScale(face.UnitsPerEm, face.UnitsPerEm);
        _font.SetFunctionsOpenType();
    }

    /// <param name="letters">All of one direction.</param>
    /// <returns>The letters in the same order. Those that the font writes as one sign have become one letter.</returns>
    public IEnumerable<PaperLetter> Join(IReadOnlyList<PaperLetter> letters)
    {
        using var buffer = new Buffer { Flags = BufferFlags.RemoveDefaultIgnorables };
        buffer.AddUtf32([.. letters.Select(letter => letter.Rune.Value)]);
        buffer.GuessSegmentProperties();
        buffer.Direction = letters[0].IsFromRight ? Direction.RightToLeft : Direction.LeftToRight;
        _font.Shape(buffer);
        var (glyphs, places) = (buffer.GlyphInfos, buffer.GlyphPositions);
        var signs = Enumerable.Range(0, glyphs.Length).GroupBy(i => (int)glyphs[i].Cluster).OrderBy(sign => sign.Key).ToList();
        foreach (var (number, sign) in signs.Index())
        {
            var end = number + 1 < signs.Count ? signs[number + 1].Key : letters.Count;
            var typed = string.Concat(letters.Skip(sign.Key).Take(end - sign.Key).Select(letter => letter.Rune));
            var (shapes, x) = (new List<PaperGlyph>(), 0f);
            foreach (var i in sign)
            {
                shapes.Add(new((ushort)glyphs[i].Codepoint, x + places[i].XOffset / _unitsPerEm, -places[i].YOffset / _unitsPerEm));
                x += places[i].XAdvance / _unitsPerEm;
            }

            yield return letters[sign.Key].As(new(typed, shapes, x));
        }
    }

    /// <summary>Copies the font into memory, unless it is there already, as the system's fonts are.</summary>
    private static Blob ToBlob(SKStreamAsset file)
    {
        var memory = file.GetMemoryBase();
        if (memory != 0) return new(memory, file.Length, MemoryMode.ReadOnly, file.Dispose);
        var copy = Marshal.AllocHGlobal(file.Length);
        file.Read(copy, file.Length);
        file.Dispose();
        return new(copy, file.Length, MemoryMode.ReadOnly, () => Marshal.FreeHGlobal(copy));
    }
}
