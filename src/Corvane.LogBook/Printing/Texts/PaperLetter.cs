using System.Text;

namespace Corvane.LogBook.Printing;

/// <summary>A letter in its typeface. Its width is a part of the font's size.</summary>
internal readonly record struct PaperLetter(Rune Rune, PaperTypeface Typeface)
{
    private const string NeverFirst = "、。，．・：；！？）」』】〉》〕｝］ーゝゞ々ぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮヵヶ,.;:!?)]}”’…%";
    private const string NeverLast = "（「『【〈《〔｛［([{“‘";

    public float Width { get; } = Rune.Value == '\n' ? 0 : Typeface.GetWidth(Rune);

    public bool IsLineBreak => Rune.Value == '\n';

    public bool IsBlank => Rune.Value == ' ';

    /// <summary>Whether a line may end between this letter and the next: after a blank or a hyphen, and where a script has no blanks.</summary>
    public bool EndsLineBefore(PaperLetter next)
    {
        if (IsBlank || next.IsBlank) return IsBlank && !next.IsBlank;
        if (IsIn(NeverLast) || next.IsIn(NeverFirst)) return false;
        return IsIdeograph || next.IsIdeograph || (Rune.Value is '-' or '–' or '—' && Rune.IsLetter(next.Rune));
    }

    private bool IsIdeograph => Rune.Value is (>= 0x2E80 and < 0xA000) or (>= 0xAC00 and < 0xD7B0) or (>= 0xF900 and < 0xFB00) or (>= 0xFF00 and < 0xFFF0) or >= 0x1F000;

    private bool IsIn(string letters) => Rune.IsBmp && letters.Contains((char)Rune.Value);
}
