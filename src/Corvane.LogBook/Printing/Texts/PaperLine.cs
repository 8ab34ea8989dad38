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

    /// <summary>What runs from right to left is turned round, the innermost part first. Blanks at the end of the line stay there.</summary>
    private static List<PaperLetter> PutInOrder(List<PaperLetter> typed)
    {
        var letters = typed[..(typed.FindLastIndex(letter => !letter.IsBlank) + 1)];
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
