namespace Corvane.LogBook.Details;

/// <summary>The one part in which a text differs from the former one.</summary>
public readonly record struct TextChange(int Start, int Removed, int Added)
{
    /// <summary>Behind what is new, where the cursor is after the change.</summary>
    public int End => Start + Added;

    public static TextChange Between(string former, string text)
    {
        var start = former.AsSpan().CommonPrefixLength(text);
        var same = 0;
        while (same < Math.Min(former.Length, text.Length) - start && former[^(same + 1)] == text[^(same + 1)]) same++;
        return new(start, former.Length - same - start, text.Length - same - start);
    }

    /// <summary>
    /// Where a mark is in the new text, or a cursor, whose start is its end. What comes in beside them neither belongs to the mark nor
    /// pushes the cursor on. Of a mark that has lost its first or last letter, a cursor stays.
    /// </summary>
    public static (int Start, int End) Follow(string former, string text, int start, int end)
    {
        var change = Between(former, text);
        var (behind, growth) = (change.Start + change.Removed, text.Length - former.Length);
        if (end <= change.Start) return (start, end);
        if (start >= change.Start && end <= behind)
        {
            // The text around them may have grown on both sides.
            var place = text.IndexOf(former[change.Start..behind], change.Start, change.Added, StringComparison.Ordinal);
            if (place >= 0) return (start + place - change.Start, end + place - change.Start);
        }

        if (start >= behind) return (start + growth, end + growth);
        return start < change.Start && end > behind ? (start, end + growth) : (change.End, change.End);
    }
}
