namespace Corvane.LogBook.Printing;

/// <summary>A line of letters at its place on the page.</summary>
internal readonly record struct PaperLine(List<PaperLetter> Letters, double X, double Baseline)
{
    /// <summary>The stretches of the line from left to right.</summary>
    public IEnumerable<PaperStretch> Split(double size)
    {
        var x = X;
        foreach (var letters in PaperStretch.Split(PutInOrder(Letters)))
        {
            yield return new(letters, x, Baseline, size);
            x += size * letters.Sum(letter => letter.Width);
        }
    }

    public static List<PaperLetter> WithoutBlanksAtEnd(List<PaperLetter> typed) => typed[..(typed.FindLastIndex(letter => !letter.IsBlank) + 1)];

    /// <summary>What runs from right to left is turned round, the innermost part first. Blanks at the end of the line are left out.</summary>
    private static List<PaperLetter> PutInOrder(List<PaperLetter> typed)
    {
        var letters = WithoutBlanksAtEnd(typed);
        for (var level = letters.Select(letter => letter.Level).DefaultIfEmpty().Max(); level > 0; level--)
        {
            for (int start = 0, end; start < letters.Count; start = end + 1)
            {
                for (end = start; end < letters.Count && letters[end].Level >= level;) end++;
                letters.Reverse(start, end - start);
            }
        }

        return letters;
    }
}
