using System.Buffers;
using System.Text;

namespace Corvane.Foundation;

/// <summary>Tells which way a paragraph runs: as its first letter does, whatever words of other languages follow.</summary>
public static class ReadingDirection
{
    /// <summary>The beginning of the Hebrew script. No script before it runs from right to left.</summary>
    private const char FirstFromRight = '\u0590';

    private const char IsolateBegins = '\u2068';
    private const char IsolateEnds = '\u2069';

    /// <summary>False where no letter can run from right to left, as in nearly all texts.</summary>
    public static bool MayRunFromRight(ReadOnlySpan<char> text) => text.ContainsAnyInRange(FirstFromRight, char.MaxValue);

    /// <summary>False for a text without letters, too. What stands between the marks of an isolate has a direction of its own.</summary>
    public static bool IsFromRight(ReadOnlySpan<char> text)
    {
        if (!MayRunFromRight(text)) return false;
        var isolates = 0;
        while (Rune.DecodeFromUtf16(text, out var rune, out var length) != OperationStatus.NeedMoreData)
        {
            if (rune.Value is >= '\u2066' and <= IsolateBegins) isolates++;
            else if (rune.Value == IsolateEnds) isolates = Math.Max(0, isolates - 1);
            else if (isolates == 0 && Rune.IsLetter(rune)) return IsFromRight(rune);
            text = text[length..];
        }

        return false;
    }

    /// <summary>Hebrew, Arabic and their neighbours, the forms of their letters, and the two later planes for such scripts.</summary>
    private static bool IsFromRight(Rune letter) => letter.Value is (>= FirstFromRight and < 0x900) or (>= 0xFB1D and < 0xFE00) or (>= 0xFE70 and < 0xFF00)
        or (>= 0x10800 and < 0x11000) or (>= 0x1E800 and < 0x1F000);
}
