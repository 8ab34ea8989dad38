using System.Globalization;
using System.Text;
using PdfSharp.Drawing;

namespace Corvane.LogBook.Printing;

/// <summary>A text on paper: broken into lines, measured and written here alone, so that what fits is what is printed.</summary>
internal sealed class PaperText
{
    /// <summary>Tolerance for rounding, so that lines that fill a field exactly still fit.</summary>
    private const double LeastOfLine = 0.001;

    private const int FirstRegion = 0x1F1E6;
    private const int LastRegion = 0x1F1FF;

    private static readonly Rune LineBreak = new('\n');
    private static readonly Rune Unknown = new('?');

    private readonly PaperFont _font;
    private readonly List<PaperLetter> _letters;

    public PaperText(string text, PaperFont font)
    {
        _font = font;
        // A file may hold half a surrogate pair, on which Normalize fails. EnumerateRunes replaces it.
        var whole = string.Concat(text.ReplaceLineEndings("\n").EnumerateRunes()).Normalize().TrimEnd();
        _letters = [.. Join(Find(whole, MachinePorts.TextDirections.GetLevels(whole)))];
    }

    public bool HasLineBreaks => _letters.Exists(letter => letter.IsLineBreak);

    /// <summary>The width of the text when it is written on one line.</summary>
    public double GetWidth(double size) => size * GetWidth(..);

    public double GetHeight(double size, double width) => size * _font.Main.LineHeight * BreakLines(width / size).Count;

    /// <summary>Writes one line, which ends in "…" where it would leave the field.</summary>
    /// <param name="alignment">0 left, 1 in the middle, 2 right, as a field has it.</param>
    /// <returns>Whether all of the text is there.</returns>
    public bool DrawLine(PaperPage page, XRect area, double size, int alignment)
    {
        var isWhole = GetWidth(size) <= area.Width;
        var letters = isWhole ? _letters : Shorten(.., area.Width / size);
        var free = area.Width - size * letters.Sum(letter => letter.Width);
        var x = area.X + free * alignment switch { 1 => 0.5, 2 => 1, _ => 0 };
        var top = area.Y + (area.Height - size * _font.Main.LineHeight) / 2;
        page.Write(new(letters, x, top + size * _font.Main.Ascent), size);
        return isWhole;
    }

    /// <summary>Writes a paragraph from the top. When not all lines have room, the last ends in "…".</summary>
    /// <returns>Whether all of the text is there.</returns>
    public bool DrawParagraph(PaperPage page, XRect area, double size)
    {
        var lines = BreakLines(area.Width / size);
        var lineHeight = size * _font.Main.LineHeight;
        var room = Math.Max(1, (int)(area.Height / lineHeight + LeastOfLine));
        var isWhole = lines.Count <= room;
        foreach (var (index, line) in lines.Take(room).Index()) page.Write(Place(line, index), size);
        return isWhole;

        PaperLine Place(Range line, int index)
        {
            var letters = index == room - 1 && !isWhole ? Shorten(line, area.Width / size) : _letters[line];
            var free = RunsFromRight(line.Start.Value) ? area.Width - size * PaperLine.WithoutBlanksAtEnd(letters).Sum(letter => letter.Width) : 0;
            return new(letters, area.X + free, area.Y + index * lineHeight + size * _font.Main.Ascent);
        }
    }

    /// <summary>Whether the paragraph of a letter does. Its first letter tells, since what runs the other way lies above its level.</summary>
    private bool RunsFromRight(int letter)
    {
        var first = letter == 0 ? 0 : _letters.FindLastIndex(letter - 1, before => before.IsLineBreak) + 1;
        return first < _letters.Count && _letters[first].Level > 0;
    }

    private static IEnumerable<PaperLetter> Join(List<PaperLetter> letters)
        => PaperStretch.Split(letters).SelectMany(stretch => stretch[0].NeedsSign ? stretch[0].Typeface.Join(stretch) : stretch);

    private List<PaperLetter> Find(string text, int[] levels)
    {
        var (letters, typeface, place) = (new List<PaperLetter>(), _font.Main, 0);
        foreach (var rune in text.EnumerateRunes())
        {
            var level = levels[place];
            place += rune.Utf16SequenceLength;
            // Joiners are kept only after letters that may join. Emoji are printed one by one.
            var isJoiner = rune.Value is PaperLetter.NonJoiner or PaperLetter.Joiner && letters is [.., { MayJoin: true }];
            if (isJoiner) letters.Add(new(rune, typeface, level));
            if (ToPrintable(rune) is not { } letter) continue;
            var found = letter == LineBreak ? _font.Main : _font.Find(letter, typeface);
            typeface = found ?? _font.Main;
            letters.Add(new(found is null ? Unknown : letter, typeface, level));
        }

        return letters;
    }

    /// <summary>None for signs that only join, colour or turn other letters. A flag becomes the two letters of its country.</summary>
    private static Rune? ToPrintable(Rune rune) => rune.Value switch
    {
        '\n' => rune,
        '\t' or 0xA0 => new(' '),
        0x20E3 or (>= 0xFE00 and <= 0xFE0F) or (>= 0x1F3FB and <= 0x1F3FF) or (>= 0xE0000 and < 0xE1000) => null,
        >= FirstRegion and <= LastRegion => new('A' + rune.Value - FirstRegion),
        _ when Rune.GetUnicodeCategory(rune) is UnicodeCategory.Control or UnicodeCategory.Format => null,
        _ => rune,
    };

    private double GetWidth(Range letters)
    {
        var (start, length) = letters.GetOffsetAndLength(_letters.Count);
        var width = 0.0;
        for (var i = start; i < start + length; i++) width += _letters[i].Width;
        return width;
    }

    /// <param name="width">A multiple of the font's size, as all widths here.</param>
    private List<Range> BreakLines(double width)
    {
        var lines = new List<Range>();
        var (start, next, lineWidth) = (0, 0, 0.0);
        for (var i = 0; i < _letters.Count; i++)
        {
            var letter = _letters[i];
            if (letter.IsLineBreak)
            {
                lines.Add(start..i);
                (start, next, lineWidth) = (i + 1, i + 1, 0);
                continue;
            }

            if (i > start && _letters[i - 1].EndsLineBefore(letter)) next = i;
            lineWidth += letter.Width;
            // Blanks may hang over the edge. A word longer than the line is broken where it must.
            if (lineWidth <= width || letter.IsBlank || i == start) continue;
            if (next == start) next = i;
            lines.Add(start..next);
            (start, i, lineWidth) = (next, next - 1, 0);
        }

        lines.Add(start.._letters.Count);
        return lines;
    }

    /// <summary>The beginning of a line with "…" after it.</summary>
    private List<PaperLetter> Shorten(Range line, double width)
    {
        var letters = _letters[line];
        // The "…" has the direction of the last letter, so that it stands at the left of Hebrew.
        var ellipsis = Join([new(new('…'), _font.Find(new('…'), _font.Main) ?? _font.Main, letters.LastOrDefault().Level)]).Single();
        var left = GetWidth(line) + ellipsis.Width;
        while (letters.Count > 0 && (left > width || letters[^1].IsBlank))
        {
            left -= letters[^1].Width;
            letters.RemoveAt(letters.Count - 1);
        }

        letters.Add(ellipsis);
        return letters;
    }
}
