using System.Globalization;
using System.Reflection;

namespace Corvane.Foundation;

/// <summary>
/// The texts of every language that an assembly carries as "Texts/LANGUAGE/CATEGORY.csv", LANGUAGE being a culture's
/// name. A category is read when its first text is asked for, so that a start pays only for what it shows.
/// </summary>
public sealed class TextCatalogue
{
    private readonly Dictionary<string, Dictionary<string, Lazy<Dictionary<string, string>>>> _languages = [];

    public TextCatalogue(Assembly assembly)
    {
        foreach (var resource in assembly.GetManifestResourceNames())
        {
            if (resource.Split('/') is not ["Texts", var language, var file] || !file.EndsWith(".csv", StringComparison.Ordinal)) continue;
            if (!_languages.TryGetValue(language, out var categories)) _languages.Add(language, categories = []);
            categories.Add(file[..^".csv".Length], new(() =>
            {
                using var reader = new StreamReader(assembly.GetManifestResourceStream(resource)!);
                return TextTable.Read(reader.ReadToEnd());
            }));
        }

        Languages = [.. _languages.Keys.Select(CultureInfo.GetCultureInfo).OrderBy(language => language.EnglishName, StringComparer.Ordinal)];
    }

    public IReadOnlyList<CultureInfo> Languages { get; }

    /// <summary>The text of "category/key", or none.</summary>
    public string? Find(ReadOnlySpan<char> term, CultureInfo language)
    {
        var slash = term.IndexOf('/');
        return slash > 0
            && _languages.TryGetValue(language.Name, out var categories)
            && categories.GetAlternateLookup<ReadOnlySpan<char>>().TryGetValue(term[..slash], out var texts)
            && texts.Value.GetAlternateLookup<ReadOnlySpan<char>>().TryGetValue(term[(slash + 1)..], out var text)
                ? text
                : null;
    }
}
