using System.Runtime.InteropServices;
using Avalonia.Media;
using Avalonia.Media.TextFormatting;

namespace Corvane.App.Printing;

/// <summary>Asks the layout that all texts in the window go through.</summary>
public sealed class WindowTextDirections : ITextDirections
{
    /// <summary>No script before the Hebrew one runs from right to left.</summary>
    private const char FirstFromRight = '\u0590';

    public int[] GetLevels(string text)
    {
        var levels = new int[text.Length];
        if (!text.AsSpan().ContainsAnyInRange(FirstFromRight, char.MaxValue)) return levels;
        using var layout = new TextLayout(text, Typeface.Default, fontSize: 12, foreground: null);
        foreach (var run in layout.TextLines.SelectMany(line => line.TextRuns).OfType<ShapedTextRun>())
        {
            // Runs stand in the order of the line; which part of the text they are tells their memory.
            if (MemoryMarshal.TryGetString(run.Text, out _, out var start, out var length)) levels.AsSpan(start, length).Fill(run.BidiLevel);
        }

        return levels;
    }
}
