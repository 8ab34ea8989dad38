using Corvane.Dives;
using Corvane.LogBook.Details;

namespace Corvane.LogBook.Tests.Details;

public class SuggestionIndexTests
{
    private static readonly SuggestionIndex Index = new(
    [
        Dive("Blue Hole", 1), Dive("Reef: North", 2), Dive("Ras-Mohammed", 3), Dive("blue hole", 4), Dive("Anvil Wall", 5),
        Dive("Blue Hole", 6), Dive("", 7), Dive("Lantern Reef", 8), Dive("The Saddle", 9),
    ]);

    [Theory]
    [InlineData("To", "Tomasz", "Tomasz")]
    [InlineData("Lena, To", "Tomasz", "Lena, Tomasz")]
    [InlineData("Lena,Mia ,to", "mia, Tomasz", "Lena, mia, Tomasz")]
    [InlineData("Lena, ", "Lena", "Lena")]
    [InlineData("7,", "7,5 kg", "7,5 kg")]
    [InlineData("1,5", "12,2", "12,2")]
    public void A_suggestion_leaves_the_names_before_the_last_comma(string typed, string suggestion, string completed)
        => Assert.Equal(completed, Suggestions.Complete(typed, suggestion));

    [Theory]
    [InlineData("", "The Saddle|Lantern Reef|Blue Hole|Anvil Wall|blue hole")]
    [InlineData("blu ho", "Blue Hole|blue hole")]
    [InlineData("reef: n", "Reef: North|Lantern Reef")]
    [InlineData("ras-m", "Ras-Mohammed")]
    [InlineData("ANVİL", "Anvil Wall")]
    [InlineData("latern", "Lantern Reef")]
    [InlineData("\"anvil AND", "Anvil Wall")]
    [InlineData("zzz", "")]
    public void Earlier_texts_are_suggested_the_best_first_then_the_latest(string typed, string expected)
        => Assert.Equal(expected, string.Join('|', Index.Suggest(nameof(DiveLogDetails.Site), typed)));

    private static DiveLog Dive(string site, int editedOn) => new()
    {
        DiveLogDetails = new DiveLogDetails("1") { Site = new XMLNode(site) { Timestamp = new DateTime(2026, 1, editedOn) } },
    };
}
