using System.Text;

namespace Corvane.LogBook.Printing;

/// <summary>A letter in its typeface. Its width is a fraction of the font's size.</summary>
/// <param name="Level">Odd where the text runs from right to left.</param>
internal readonly record struct PaperLetter(Rune Rune, PaperTypeface Typeface, int Level = 0)
{
    public const int NonJoiner = 0x200C;
    public const int Joiner = 0x200D;

    private const string NeverFirst = "、。，．・：；！？）」』】〉》〕｝］ーゝゞ々ぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮヵヶ,.;:!?)]}”’…%";
    private const string NeverLast = "（「『【〈《〔｛［([{“‘";

    public float Width { get; private init; } = Rune.Value == '\n' ? 0 : Typeface.GetWidth(Rune);

    /// <summary>How a letter looks that the PDF library can't write. Some stand for several letters.</summary>
    public PaperSign? Sign { get; private init; }

    public string Text => Sign?.Letters ?? Rune.ToString();

    public bool IsLineBreak => Rune.Value == '\n';

    public bool IsBlank => Rune.Value == ' ';

    public bool IsFromRight => Level % 2 == 1;

    /// <summary>Whether it may join its neighbours, as in most scripts of this range, or tells them to join or not.</summary>
    public bool MayJoin => Rune.Value is (>= 0x590 and < 0x1E00) or NonJoiner or Joiner;

    /// <summary>Whether the PDF library can't write it.</summary>
    public bool NeedsSign => !IsLineBreak && (IsFromRight || MayJoin || !Typeface.CanBeWritten);

    /// <summary>Whether a line may end between this letter and the next: after a blank or a hyphen, and where a script has no blanks.</summary>
    public bool EndsLineBefore(PaperLetter next)
    {
        if (IsBlank || next.IsBlank) return IsBlank && !next.IsBlank;
        if (IsIn(NeverLast) || next.IsIn(NeverFirst)) return false;
        return IsIdeograph || next.IsIdeograph || (Rune.Value is '-' or '–' or '—' && Rune.IsLetter(next.Rune));
    }

    public PaperLetter As(PaperSign sign) => this with { Sign = sign, Width = sign.Width };

    /// <summary>Whether both can be written in one go.</summary>
    public bool StandsWith(PaperLetter next) => (next.Typeface, next.Level, next.NeedsSign) == (Typeface, Level, NeedsSign);

    private bool IsIdeograph => Rune.Value is (>= 0x2E80 and < 0xA000) or (>= 0xAC00 and < 0xD7B0) or (>= 0xF900 and < 0xFB00) or (>= 0xFF00 and < 0xFFF0) or >= 0x1F000;

    private bool IsIn(string letters) => Rune.IsBmp && letters.Contains((char)Rune.Value);
}
