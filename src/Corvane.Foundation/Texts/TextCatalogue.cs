using System.Globalization;
using System.Reflection;

namespace Corvane.Foundation;

/// <summary>
/// The texts of every language that an assembly carries as "Texts/LANGUAGE/CATEGORY.csv", LANGUAGE being a culture's
/// name. A category is read when its first text is asked for, so that a start pays only for what it shows.
/// </summary>
public sealed class TextCatalogue
{
    /// <summary>The category of the few terms that name none.</summary>
    private const string Default = "default";

    private readonly Dictionary<CultureInfo, Dictionary<string, Lazy<Dictionary<string, string>>>> _languages = [];

    public TextCatalogue(Assembly assembly)
    {
        foreach (var resource in assembly.GetManifestResourceNames())
        {
            if (resource.Split('/') is not ["Texts", var code, var file]) continue;
            var language = CultureInfo.GetCultureInfo(code);
            if (!_languages.TryGetValue(language, out var categories)) _languages.Add(ScreenCulture.Of(language), categories = []);
            categories.Add(Path.GetFileNameWithoutExtension(file), new(() =>
            {
                using var reader = new StreamReader(assembly.GetManifestResourceStream(resource)!);
                return TextTable.Read(reader.ReadToEnd().ReplaceLineEndings("\n"));
            }));
        }
    }

    public IReadOnlyCollection<CultureInfo> Languages => _languages.Keys;

    /// <summary>The text of "category/key", or none.</summary>
    public string? Find(ReadOnlySpan<char> term, CultureInfo language)
    {
        var slash = term.IndexOf('/');
        return _languages.TryGetValue(language, out var categories)
            && categories.GetAlternateLookup<ReadOnlySpan<char>>().TryGetValue(slash < 0 ? Default : term[..slash], out var texts)
            && texts.Value.GetAlternateLookup<ReadOnlySpan<char>>().TryGetValue(term[(slash + 1)..], out var text)
                ? text
                : null;
    }

    /// <summary>Every term of a language with its text.</summary>
    public IEnumerable<(string Term, string Text)> All(CultureInfo language)
        => from category in _languages[language]
           from text in category.Value.Value
           select (category.Key == Default ? text.Key : category.Key + "/" + text.Key, text.Value);
}
