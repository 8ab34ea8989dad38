using System.Runtime.InteropServices;
using Avalonia.Media;
using Avalonia.Media.TextFormatting;

namespace Corvane.App.Printing;

/// <summary>
/// Finds out which parts of a text run from right to left, with the layout that the texts in the window go through, too.
/// </summary>
public sealed class WindowTextDirections : ITextDirections
{
    /// <summary>The beginning of the Hebrew script. No script before it runs from right to left.</summary>
    private const char FirstFromRight = '\u0590';

    public int[] GetLevels(string text)
    {
        var levels = new int[text.Length];
        if (!text.AsSpan().ContainsAnyInRange(FirstFromRight, char.MaxValue)) return levels;
        using var layout = new TextLayout(text, Typeface.Default, fontSize: 12, foreground: null);
        foreach (var run in layout.TextLines.SelectMany(line => line.TextRuns).OfType<ShapedTextRun>())
        {
            // The runs come in the order in which they are seen. Their memory tells which part of the text they are.
            if (MemoryMarshal.TryGetString(run.Text, out _, out var start, out var length)) levels.AsSpan(start, length).Fill(run.BidiLevel);
        }

        return levels;
    }
}
