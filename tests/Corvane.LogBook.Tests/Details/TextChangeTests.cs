using Corvane.LogBook.Details;

namespace Corvane.LogBook.Tests.Details;

public sealed class TextChangeTests
{
    /// <summary>In each row a text before and after it has changed elsewhere, with "[" and "]" around what is marked, and "|" for a cursor.</summary>
    [Theory]
    [InlineData("Two| rays", "Two| rays and a seal")]
    [InlineData("Two rays|", "Two rays| and a seal")]
    [InlineData("two rays|", "Then two rays|")]
    [InlineData("|", "|Two rays")]
    [InlineData("Two r|ays", "Two eel|s")]
    [InlineData("Two [rays]", "Two [rays] and a seal")]
    [InlineData("Two [rays]", "Two big [rays]")]
    [InlineData("Two [big rays]", "Two [big blue rays]")]
    [InlineData("[rays]", "Then two big [rays] and a seal")]
    [InlineData("two rays|", "Then two rays| and a seal")]
    [InlineData("[Two rays]", "A seal|")]
    [InlineData("Two [rays] here", "Two eel|s here")]
    public void Cursor_and_mark_stay_where_they_were_in_the_text(string before, string after)
    {
        var (former, start, end) = Read(before);
        var (text, newStart, newEnd) = Read(after);
        Assert.Equal((newStart, newEnd), TextChange.Follow(former, text, start, end));
    }

    private static (string Text, int Start, int End) Read(string marked)
    {
        var text = marked.Replace("|", "[]", StringComparison.Ordinal);
        return (text.Replace("[", "", StringComparison.Ordinal).Replace("]", "", StringComparison.Ordinal), text.IndexOf('['), text.IndexOf(']') - 1);
    }
}
