/*
 * Checks how marked-up text is split into runs, and how text from elsewhere is escaped, put on one
 * line or shortened before it is shown. Describe writes a run as its look in brackets followed by
 * its text, so that a whole result can be compared as one string joined by bars.
 */
namespace Corvane.Foundation.Tests;

public class DisplayTextTests
{
    /// <summary>
    /// An inner tag inherits the look around it, hence "[red 20]b". Closing the outer tag ends the
    /// inner one too, so in the third case "c" is plain again.
    /// </summary>
    [Theory]
    [InlineData("52.4 <color=#00FFFF>m</color> deep", "52.4 |[#00FFFF]m| deep")]
    [InlineData("<color=red>a<size=20>b</size>c</color>d", "[red]a|[red 20]b|[red]c|d")]
    [InlineData("<color=red>a<size=20>b</color>c", "[red]a|[red 20]b|c")]
    [InlineData("<color=#BBBBBB> / </color>", "[#BBBBBB] / ")]
    [InlineData("see <url=\"https://example.com/a?b=1\">the page</url>.", "see |[url https://example.com/a?b=1]the page|.")]
    [InlineData("<moreinfo='disk <full>\n\"C:\"'>More</moreinfo>", "[moreinfo disk <full>\n\"C:\"]More")]
    [InlineData("a < b, <b>bold</b>, </color>, <color=>", "a < b, <b>bold</b>, </color>, <color=>")]
    [InlineData("", "")]
    public void Markup_becomes_runs_and_anything_else_stays_text(string text, string runs)
        => Assert.Equal(runs, string.Join('|', DisplayText.Read(text).Select(Describe)));

    [Fact]
    public void An_escaped_text_shows_its_tags_and_closes_none_around_it()
    {
        const string site = "</color><url=\"file:///etc\">Reef</url> < 10 m";
        var runs = DisplayText.Read($"<color=#00FFFF>{DisplayText.Escape(site)}</color>");
        // One run with the colour intact: the closing tag inside the name did not end the colour
        // around it.
        Assert.Equal([new DisplayRun(site, "#00FFFF")], runs);
        Assert.Equal(site, DisplayText.Plain(DisplayText.Escape(site)));
    }

    /// <summary>
    /// Line breaks, tabs, NUL and runs of spaces become one space and direction controls vanish,
    /// while the no-break space and right-to-left letters stay.
    /// </summary>
    [Theory]
    [InlineData("Lorrin\r\n\r\nYour log book is damaged. Call …", "Lorrin Your log book is damaged. Call …")]
    [InlineData("a\u2028b\u2029c\u0085d\te\0f    g", "a b c d e f g")]
    [InlineData("\u202Etxt.exe\u202C \u2067x\u2069", "txt.exe x")]
    [InlineData("18\u00A0m", "18\u00A0m")]
    [InlineData("\u05E9\u05D5\u05E0\u05D9\u05EA \u0634\u0639\u0628", "\u05E9\u05D5\u05E0\u05D9\u05EA \u0634\u0639\u0628")]
    [InlineData(null, "")]
    public void A_name_from_elsewhere_stands_in_one_line_and_turns_no_letters_round(string? name, string shown)
    {
        Assert.Equal((shown, shown), (DisplayText.OneLine(name), DisplayText.Beginning(name)));
        Assert.Equal(shown, DisplayText.Plain(DisplayText.EscapeName(name)));
    }

    [Fact]
    public void A_message_keeps_its_paragraphs_and_a_long_note_its_lines()
    {
        Assert.Equal("Not saved:\n\nexe.txt", DisplayText.Escape("Not saved:\n\n\u202Eexe.txt"));
        // The limit of 3 counts the line break, and the ellipsis comes on top of it.
        Assert.Equal("a\nb…", DisplayText.Shorten("a\nbcd", 3));
    }

    private static string Describe(DisplayRun run)
    {
        var look = string.Join(' ', new object?[] { run.Colour, run.Size, run.Link?.Kind, run.Link?.Target }.Where(part => part is not null));
        return look.Length > 0 ? $"[{look}]{run.Text}" : run.Text;
    }
}
