using System.Runtime.InteropServices;
using Avalonia.Media;
using Avalonia.Media.TextFormatting;

namespace Corvane.App.Printing;

/// <summary>
/// Finds out which parts of a text run from right to left, with the layout that the texts in the window go through, too.
/// </summary>
public sealed class WindowTextDirections : ITextDirections
{
    public int[] GetLevels(string text)
    {
        var levels = new int[text.Length];
        if (!ReadingDirection.MayRunFromRight(text)) return levels;
        var start = 0;
        foreach (var paragraph in text.Split('\n'))
        {
            if (paragraph.Length > 0) Fill(levels.AsSpan(start, paragraph.Length), paragraph);
            start += paragraph.Length + 1;
        }

        return levels;
    }

    private static void Fill(Span<int> levels, string paragraph)
    {
        var direction = ReadingDirection.IsFromRight(paragraph) ? FlowDirection.RightToLeft : FlowDirection.LeftToRight;
        using var layout = new TextLayout(paragraph, Typeface.Default, fontSize: 12, foreground: null, flowDirection: direction);
        foreach (var run in layout.TextLines.SelectMany(line => line.TextRuns).OfType<ShapedTextRun>())
        {
            // The runs come in the order in which they are seen. Their memory tells which part of the text they are.
            if (MemoryMarshal.TryGetString(run.Text, out _, out var start, out var length)) levels.Slice(start, length).Fill(run.BidiLevel);
        }
    }
}
