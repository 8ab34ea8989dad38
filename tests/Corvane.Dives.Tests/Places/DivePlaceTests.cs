namespace Corvane.Dives.Tests;

public sealed class DivePlaceTests : IDisposable
{
    private static readonly GeolocationSite BlueHole = new() { UniqueId = "1", Name = "Blue Hole", Location = "Dahab" };
    private static readonly GeolocationSite Nameless = new() { UniqueId = "2" };

    public void Dispose() => DivePlace.FindSite = _ => null;

    [Theory]
    [InlineData(true, "Bells", "Sinai", "Blue Hole, Dahab", "Bells|Sinai")]
    [InlineData(false, "Bells", "Sinai", "Bells, Sinai", "Bells|Sinai")]
    [InlineData(false, "", "Sinai", "Blue Hole, Dahab", "|Sinai")]
    [InlineData(false, "", " ", "Blue Hole, Dahab", "Blue Hole|Dahab")]
    public void Lists_show_the_site_and_paper_what_the_diver_wrote_about_it(bool isNamedByDiver, string site, string location, string inList, string texts)
    {
        DivePlace.FindSite = _ => BlueHole with { IsNamedByDiver = isNamedByDiver };
        var dive = Dive(site, location);
        Assert.Equal((inList, texts), (DivePlace.InList(dive), $"{DivePlace.SiteOf(dive)}|{DivePlace.LocationOf(dive)}"));
    }

    [Fact]
    public void Without_a_name_the_position_says_where_it_was()
    {
        DivePlace.FindSite = _ => Nameless;
        var dive = Dive("", "");
        Assert.Equal("", DivePlace.InList(dive));
        dive.DiveLogDetails.GnssEntryLocation.Value = """{"Latitude":28.5721,"Longitude":-34.5372,"LinkRefID":""}""";
        Assert.Equal("28.57210 -34.53720", DivePlace.InList(dive));
        dive.DiveLogDetails.Site.Value = "Reef";
        Assert.Equal("Reef", DivePlace.InList(dive));
    }

    /// <summary>Some programs write one name as site and as location.</summary>
    [Fact]
    public void A_name_that_is_there_twice_is_told_once()
    {
        var dive = Dive("Blue Lake", "Blue Lake");
        Assert.Equal("Blue Lake", DivePlace.InList(dive));
        DivePlace.FindSite = _ => new() { Name = "Blue Lake", Location = "Blue Lake" };
        Assert.Equal("Blue Lake", DivePlace.InList(dive));
    }

    private static DiveLog Dive(string site, string location) => new() { DiveLogDetails = new("1") { Site = new(site), Location = new(location) } };
}
