namespace Corvane.Foundation.Tests;

public class DisplayTextTests
{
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
        Assert.Equal([new DisplayRun(site, "#00FFFF")], runs);
        Assert.Equal(site, DisplayText.Plain(DisplayText.Escape(site)));
    }

    private static string Describe(DisplayRun run)
    {
        var look = string.Join(' ', new object?[] { run.Colour, run.Size, run.Link?.Kind, run.Link?.Target }.Where(part => part is not null));
        return look.Length > 0 ? $"[{look}]{run.Text}" : run.Text;
    }
}
