/*
 * Reads the real catalogue and the checkout's source tree and compares the two. One test collects
 * terms from the source with two patterns and looks for them among the English texts; the other
 * parses the texts of each language as composite formats. Both gather the offenders first, so that
 * a failure names them together.
 */
using System.Text;
using System.Text.RegularExpressions;
using Corvane.TestKit;

namespace Corvane.Foundation.Tests;

/// <summary>Holds the application's own texts against the code that shows them.</summary>
public partial class CatalogueTests
{
    private static readonly TextCatalogue Catalogue = new(typeof(TextCatalogue).Assembly);

    private static IEnumerable<(string Language, string Term, string Text)> Texts
        => Catalogue.Languages.SelectMany(language => Catalogue.All(language).Select(text => (language.Name, text.Term, text.Text)));

    [Fact]
    public void Every_term_that_the_code_uses_has_an_English_text()
    {
        var terms = Texts.Where(text => text.Language == "en").Select(text => text.Term).ToHashSet();
        // Limits the quoted strings to known categories; otherwise a path or a media type with a
        // slash would be reported as a missing term.
        var categories = terms.Select(CategoryOf).ToHashSet();
        var missing = (
            from file in Directory.EnumerateFiles(Path.Combine(Checkout.Root, "src"), "*", SearchOption.AllDirectories)
            where !file.Contains($"{Path.DirectorySeparatorChar}obj{Path.DirectorySeparatorChar}", StringComparison.Ordinal)
            let code = Path.GetExtension(file) is ".cs" or ".axaml" ? File.ReadAllText(file) : ""
            from term in Quoted().Matches(code).Select(match => match.Value).Where(term => categories.Contains(CategoryOf(term)))
                .Concat(LookedUp().Matches(code).Select(match => match.Groups["term"].Value))
            where !terms.Contains(term)
            select $"{term} in {Path.GetFileName(file)}").Distinct().ToList();
        Assert.True(missing.Count == 0, "These terms have no text in src/Corvane.Foundation/Texts/en:\n" + string.Join("\n", missing));
    }

    /// <summary>The name of a format counts its values: "f_visible_of_0_1" gets two, "f_ago_days" one.</summary>
    [Fact]
    public void Every_text_is_a_format_that_asks_for_no_more_than_its_name_promises()
    {
        // Terms without "/f_" need only parse. For the others the trailing "_digit" groups are
        // counted by their underscores: "_0_1" allows two values, no such group allows one.
        var broken = Texts.Where(text => !IsFormat(text.Text, out var values)
            || text.Term.Contains("/f_", StringComparison.Ordinal) && values > Math.Max(1, NumbersAtTheEnd().Match(text.Term).Value.Count(c => c == '_')));
        Assert.Empty(broken.Select(text => $"{text.Language}: {text.Term}"));
    }

    /// <summary>
    /// "common/dive" gives "common"; without a slash IndexOf is -1, which Max turns into an empty
    /// category.
    /// </summary>
    private static string CategoryOf(string term) => term[..Math.Max(0, term.IndexOf('/'))];

    private static bool IsFormat(string text, out int values)
    {
        values = 0;
        try
        {
            // The count is one more than the highest index, so a text with only {1} already asks
            // for two values.
            values = CompositeFormat.Parse(text).MinimumArgumentCount;
            return true;
        }
        catch (FormatException)
        {
            return false;
        }
    }

    /// <summary>A term between quotes, or as the argument of a markup extension.</summary>
    [GeneratedRegex("""(?<=["'=]|\{[\w:]+ )[a-z_]+/[\w-]*[^\W_](?=["'}])""")]
    private static partial Regex Quoted();

    /// <summary>A term of whatever category that is looked up by name.</summary>
    [GeneratedRegex("""LocalizeHelper\.(Get|Format|TryFormat|Translate)\(\s*"(?<term>[a-z_]+(/[\w-]+)?)"[,)]""")]
    private static partial Regex LookedUp();

    [GeneratedRegex(@"(_\d)+$")]
    private static partial Regex NumbersAtTheEnd();
}
