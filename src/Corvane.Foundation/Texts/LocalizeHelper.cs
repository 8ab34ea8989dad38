using System.Globalization;

namespace Corvane.Foundation;

/// <summary>
/// The texts of the application in the diver's language. A text is looked up by its term, "category/key"; whatever
/// is no term comes back as it is, so a value or a translated text may pass through.
/// </summary>
public static class LocalizeHelper
{
    /// <summary>The preference that keeps the chosen language; without it the language is the device's.</summary>
    public const string LANGUAGE_KEY = SettingDefinitions.PREF_DisplayLanguage;

    private const int MostNames = 10;

    private static readonly CultureInfo English = CultureInfo.GetCultureInfo("en");

    /// <summary>Raised after every change of language, on the thread that made it.</summary>
    public static event Action? LanguageChanged;

    public static TextCatalogue Catalogue { get; set; } = new(typeof(LocalizeHelper).Assembly);

    /// <summary>The culture that goes with the language: its code, its names of days and months.</summary>
    public static CultureInfo CurrentCulture
    {
        get
        {
            var chosen = Preferences.GetText(LANGUAGE_KEY);
            foreach (var language in Catalogue.Languages)
                if (language.Name == chosen) return language;
            return DeviceLanguage;
        }
    }

    /// <summary>The English name of the language, one of <see cref="GetAllLanguages"/>.</summary>
    public static string CurrentLanguage
    {
        get => CurrentCulture.EnglishName;
        set
        {
            var former = CurrentCulture;
            var language = FindLanguage(value) ?? throw new ArgumentException($"There are no texts in {value}.", nameof(value));
            Preferences.SetText(LANGUAGE_KEY, language.Name);
            if (!language.Equals(former)) LanguageChanged.Raise();
        }
    }

    public static IReadOnlyList<string> GetAllLanguages => [.. Catalogue.Languages.Select(language => language.EnglishName).Order(StringComparer.Ordinal)];

    public static string GetSupportedDeviceLanguageWithFallback => DeviceLanguage.EnglishName;

    /// <summary>The text of the term, or the term itself. A missing text is logged when its <paramref name="owner"/> is known.</summary>
    public static string Get(string term, object? owner = null)
    {
        if (Translate(term) is { Length: > 0 } text && !text.Contains("<!-", StringComparison.Ordinal)) return text;
        if (owner is not null)
            LogManager.Trace($"LocalizeHelper.Get: Term [{term}]not found in {owner.GetType().Name} ", LogManager.LOGLEVEL.GENERAL);
        return term;
    }

    /// <summary>The term's text with its {0}, {1} … filled in; when they don't fit, the text as it stands.</summary>
    public static string Format(string term, params object?[] args) => TryFormat(term, args, out var text) ? text : Get(term);

    /// <summary>False, with a line in the log, when the text's placeholders don't fit: what is shown should then stay.</summary>
    public static bool TryFormat(string term, object?[] args, out string text, object? owner = null)
    {
        try
        {
            text = string.Format(CultureInfo.CurrentCulture, Get(term, owner), args);
            return true;
        }
        catch (FormatException ex)
        {
            var name = owner?.GetType().Name ?? nameof(LocalizeHelper);
            LogManager.Trace($"{name}.UpdateText: Unable to format string [{ex}]", LogManager.LOGLEVEL.ERROR);
            text = "";
            return false;
        }
    }

    /// <summary>
    /// The text of the term in the current language or in the named one, else the English text; none when
    /// <paramref name="term"/> is no term.
    /// </summary>
    public static string? Translate(string term, string? language = null)
        => Catalogue.Find(term, language is null ? CurrentCulture : FindLanguage(language) ?? English) ?? Catalogue.Find(term, English);

    /// <summary>The text of the term as it stands, or else under the first category that has it; none when it is in none of them.</summary>
    public static string? GetBySearch(string term, IEnumerable<string> categories)
    {
        var text = Translate(term);
        foreach (var category in categories)
        {
            if (text is not null && !text.Contains("<!-", StringComparison.Ordinal) && !text.Contains("missing_", StringComparison.Ordinal)) break;
            text = Translate(category + "/" + term);
        }

        return text;
    }

    /// <summary>The term that goes with an English name or stored key: "Beach/Shore" in "dive_details" is "dive_details/beach_shore".</summary>
    public static string TermOf(string category, string name)
        => category + "/" + name.ToLowerInvariant().Replace(' ', '_').Replace('/', '_');

    /// <summary>Names for a dialog, one below the other. Of many these are the first, and how many more there are.</summary>
    public static string ListNames(IReadOnlyCollection<string> names)
        => string.Join('\n', [.. names.Take(MostNames), .. names.Count > MostNames ? [Format("file/f_and_more_0", names.Count - MostNames)] : Array.Empty<string>()]);

    private static CultureInfo DeviceLanguage
    {
        get
        {
            for (var culture = CultureInfo.CurrentUICulture; culture.Name.Length > 0; culture = culture.Parent)
                if (Catalogue.Languages.Contains(culture)) return culture;
            return English;
        }
    }

    private static CultureInfo? FindLanguage(string name) => Catalogue.Languages.FirstOrDefault(language => language.EnglishName == name);
}
