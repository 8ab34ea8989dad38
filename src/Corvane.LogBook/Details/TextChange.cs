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
    /// Where a mark is after the change, or a cursor, whose start is its end. What comes in beside them neither belongs to the mark nor
    /// pushes the cursor on. Of a mark that has lost its first or last letter, a cursor stays.
    /// </summary>
    public (int Start, int End) Follow(int start, int end)
    {
        var growth = Added - Removed;
        if (end <= Start) return (start, end);
        if (start >= Start + Removed) return (start + growth, end + growth);
        return start < Start && end > Start + Removed ? (start, end + growth) : (End, End);
    }
}
