/*
 * Turns a display text into the inlines of a text block. A change of either attached property
 * builds the whole list anew: the text is read into runs, the gaps before units are evened out,
 * and each run then becomes a web link or is cut into plain pieces and clickable phrases. The
 * class keeps no state per block beyond the two properties, so they can be set in any order.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Documents;
using Avalonia.Media;
using Corvane.App.Theme;
using Corvane.LogBook.Browsing;

namespace Corvane.App.Widgets;

/// <summary>
/// Shows a display text with its colours, sizes and links in a text block: <c>w:RichText.Text="{Binding Summary}"</c>. A web link
/// opens its page. <c>w:RichText.Links</c> lists the other phrases that can be clicked. The gap between a number and its unit is
/// always the same, whether or not the text has a blank there.
/// </summary>
public static class RichText
{
    public static readonly AttachedProperty<string?> TextProperty =
        AvaloniaProperty.RegisterAttached<TextBlock, string?>("Text", typeof(RichText));

    public static readonly AttachedProperty<IReadOnlyDictionary<string, Action>?> LinksProperty =
        AvaloniaProperty.RegisterAttached<TextBlock, IReadOnlyDictionary<string, Action>?>("Links", typeof(RichText));

    static RichText()
    {
        TextProperty.Changed.AddClassHandler<TextBlock>((block, _) => Show(block));
        LinksProperty.Changed.AddClassHandler<TextBlock>((block, _) => Show(block));
    }

    public static string? GetText(TextBlock block) => block.GetValue(TextProperty);

    public static void SetText(TextBlock block, string? value) => block.SetValue(TextProperty, value);

    public static IReadOnlyDictionary<string, Action>? GetLinks(TextBlock block) => block.GetValue(LinksProperty);

    public static void SetLinks(TextBlock block, IReadOnlyDictionary<string, Action>? value) => block.SetValue(LinksProperty, value);

    private static void Show(TextBlock block)
    {
        var links = GetLinks(block);
        var inlines = new InlineCollection();
        foreach (var run in SpaceUnits(DisplayText.Read(GetText(block) ?? "")))
        {
            // A run whose whole text is a key in the links goes to SplitAtLinks even if it is a
            // web link, so the caller's action wins over opening the page.
            inlines.AddRange(run.Link is { Kind: "url" } link && links?.ContainsKey(run.Text) != true
                ? [LinkTo(run, () => ButtonUrlOpener.OpenURL(link.Target))]
                : SplitAtLinks(run, links));
        }

        block.Inlines = inlines;
    }

    /// <summary>
    /// Puts the same space between a number and its unit. The runs "12", " " and "m", the last in
    /// the unit colour, become "12" plus NumberWithUnit.Space, and "m"; "12 " directly before "m"
    /// gives the same.
    /// </summary>
    internal static List<DisplayRun> SpaceUnits(IReadOnlyList<DisplayRun> runs)
    {
        var spaced = new List<DisplayRun>();
        foreach (var run in runs)
        {
            var number = spaced.FindLastIndex(before => !string.IsNullOrWhiteSpace(before.Text));
            // The run found is not blank, so at least one character is left after TrimEnd and
            // text[^1] exists. A unit that follows no digit keeps its gap as it was.
            if (IsUnit(run) && number >= 0 && spaced[number].Text.TrimEnd() is var text && char.IsDigit(text[^1]))
            {
                // Blank runs between number and unit go, or their width would add to the space
                // appended to the number.
                spaced.RemoveRange(number + 1, spaced.Count - number - 1);
                spaced[number] = spaced[number] with { Text = text + NumberWithUnit.Space };
            }

            spaced.Add(run);
        }

        return spaced;
    }

    /// <summary>
    /// The colour alone tells a unit, whatever the text says.
    /// </summary>
    internal static bool IsUnit(DisplayRun run) => Color.TryParse(run.Colour, out var colour) && colour == CorvaneColorPallete.UnitColor;

    /// <summary>
    /// Cuts a run at each phrase, from left to right. With the phrase "reef", "the reef dive" gives
    /// plain "the ", a link "reef" and plain " dive". The pieces are copies of the run, so they
    /// keep its size.
    /// </summary>
    private static IEnumerable<Inline> SplitAtLinks(DisplayRun run, IReadOnlyDictionary<string, Action>? links)
    {
        var rest = run.Text;
        while (FindFirst(rest, links) is ({ } phrase, var start))
        {
            if (start > 0) yield return Plain(run with { Text = rest[..start] });
            yield return LinkTo(run with { Text = phrase }, links![phrase]);
            rest = rest[(start + phrase.Length)..];
        }

        if (rest.Length > 0) yield return Plain(run with { Text = rest });
    }

    /// <summary>
    /// Finds the phrase that starts first and, at the same start, the longest: with "Blue" and
    /// "Blue Hole", "at Blue Hole" gives "Blue Hole" at 3. Case matters. Empty phrases are left
    /// out, since they would match at 0 without shortening the rest, and SplitAtLinks would never
    /// end. The nullable tuple makes "none found" a null, which ends the loop there.
    /// </summary>
    private static (string Phrase, int Start)? FindFirst(string text, IReadOnlyDictionary<string, Action>? links)
        => (links?.Keys ?? [])
            .Where(phrase => phrase.Length > 0)
            .Select((string Phrase, int Start)? (phrase) => (phrase, text.IndexOf(phrase, StringComparison.Ordinal)))
            .Where(place => place!.Value.Start >= 0)
            .OrderBy(place => place!.Value.Start).ThenByDescending(place => place!.Value.Phrase.Length)
            .FirstOrDefault();

    private static Run Plain(DisplayRun run)
    {
        var inline = new Run(run.Text);
        // A unit gets a class instead of a brush, which leaves its look to the styles.
        if (IsUnit(run)) inline.Classes.Add("unit");
        else if (Color.TryParse(run.Colour, out var colour)) inline.Foreground = new SolidColorBrush(colour);
        if (run.Size is { } size) inline.FontSize = size;
        return inline;
    }

    /// <summary>
    /// Only the text and size of the run are carried over; its colour is not used here.
    /// </summary>
    private static InlineUIContainer LinkTo(DisplayRun run, Action follow)
    {
        // In a plain string the button would take an underscore for the mark of an access key, and leave it out.
        var button = new Button { Content = new TextBlock { Text = run.Text }, Classes = { "link" } };
        if (run.Size is { } size) button.FontSize = size;
        button.Click += (_, _) => follow();
        return new InlineUIContainer(button) { BaselineAlignment = BaselineAlignment.TextBottom };
    }
}
