namespace Corvane.LogBook.Support;

/// <summary>A text on the screen, and the term behind it.</summary>
/// <param name="Localized">In <paramref name="Language"/>, with its marks for colours and links.</param>
public sealed record SpiedText(string Term, string Language, string Localized, string English)
{
    public override string ToString() => $"Term: {Term} Translation ({Language}): {Localized}\nEnglish: {English}";
}

/// <summary>Finds the terms behind the texts that are shown.</summary>
public static class LocalizationSpy
{
    /// <summary>
    /// Finds the first term with this text. There is none for a value, such as a number, nor for a text that contains one.
    /// </summary>
    /// <param name="shown">The text as it is read on the screen, in the present language.</param>
    public static SpiedText? AttemptReverseLookup(string shown)
    {
        foreach (var (term, text) in LocalizeHelper.Catalogue.All(LocalizeHelper.CurrentCulture))
            if (DisplayText.Plain(text) == shown) return OutTerm(term);
        return null;
    }

    /// <summary>The text of a term in each language, by the language's English name.</summary>
    public static IEnumerable<(string Language, string Text)> GetAllTranslations(string term)
        => LocalizeHelper.GetAllLanguages.Select(language => (language, LocalizeHelper.Translate(term, language) ?? ""));

    private static SpiedText OutTerm(string term)
        => new(term, LocalizeHelper.CurrentLanguage, LocalizeHelper.Get(term), LocalizeHelper.Translate(term, "English") ?? "");
}
