using System.Globalization;
using Corvane.Dives;
using Corvane.LogBook.Map;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Map;

public sealed class EditedPlacesTests
{
    private static readonly GeolocationSite Reef = new()
    {
        UniqueId = "reef", Name = "Shelly Beach", Location = "Manly", Country = "Australia", Latitude = -33.8688, Longitude = 151.2093,
    };

    [Theory]
    [InlineData("sv-SE")]
    [InlineData("hr-HR")]
    [InlineData("he-IL")]
    [InlineData("de-DE")]
    public void A_southern_site_stays_in_the_south_in_every_language(string language)
    {
        var former = CultureInfo.CurrentCulture;
        try
        {
            CultureInfo.CurrentCulture = new CultureInfo(language);
            var edited = new EditedDiveSite(Reef);
            Assert.Equal(("-33.8688", "151.2093"), (edited.Position.Latitude, edited.Position.Longitude));
            edited.Position.Longitude = "151,21";
            Assert.Equal(Reef with { Longitude = 151.21 }, edited.Result);
        }
        finally
        {
            CultureInfo.CurrentCulture = former;
        }
    }

    [Theory]
    [InlineData("Shelly Beach", "Manly", "-33.8688", false, false)]
    [InlineData("SHELLY beach", "Manly", "-33.8688", true, true)]
    [InlineData("K2", "Manly", "-33.8688", true, true)]
    [InlineData("Shelly Beach", "", "-33.8688", true, true)]
    [InlineData("Shelly Beach", "Manly", "-33.86880", true, true)]
    [InlineData("Shelly Beach", "Manly", "95", false, false)]
    [InlineData("Shelly", "Manly", "", false, true)]
    [InlineData("Shelly", "Manly", "south", false, true)]
    public void A_changed_site_can_be_saved_while_its_fields_are_coordinates_and_its_texts_always(
        string name, string location, string latitude, bool canBeSaved, bool isAskedAbout)
    {
        var edited = Edit(Reef);
        Assert.Equal((canBeSaved, isAskedAbout, Reef.Position), (edited.HasDataToUpdate, edited.HasUnsaved, edited.Result.Position));
        Assert.False(Edit(Reef with { IsReadOnly = true }).HasUnsaved);

        EditedDiveSite Edit(GeolocationSite site) => new(site) { Name = name, Location = location, Position = { Latitude = latitude } };
    }

    [Fact]
    public void A_name_that_comes_later_fills_only_what_the_diver_has_left_empty()
    {
        var site = new GeolocationSite { UniqueId = "new", Latitude = 28.5, Longitude = 34.5 };
        var edited = new EditedDiveSite(site) { Name = "Lighthouse", Position = { Latitude = "28.6" } };
        Assert.Equal(site with { Name = "Lighthouse", IsNamedByDiver = true, Latitude = 28.6 }, edited.Result);

        var found = site with { Name = "Dahab", Country = "Egypt", Longitude = 34.6 };
        Assert.Equal(found with { Name = "Lighthouse", IsNamedByDiver = true, Latitude = 28.6 }, edited.Follow(found).Result);
        Assert.Equal(("Dahab", false), (new EditedDiveSite(site).Follow(found).Name, new EditedDiveSite(site).Follow(found).HasUnsaved));
    }

    [Fact]
    public void An_entry_can_be_given_to_a_site_nearby()
    {
        var cove = Reef with { UniqueId = "cove" };
        var edited = new EditedWaypoint(Point(MapWaypointType.DiveEntry, "reef"), [cove, Reef]);
        Assert.Equal((1, false), (edited.ChosenDiveSite, edited.HasDataToUpdate));
        edited.ChosenDiveSite = 0;
        Assert.Equal((true, "cove", cove), (edited.HasDataToUpdate, edited.Result.LinkRefID, edited.Result.MapWaypointInfo.SiteInfo));
    }

    [Fact]
    public void An_entry_whose_site_is_not_near_keeps_it_until_another_is_chosen()
    {
        var edited = new EditedWaypoint(Point(MapWaypointType.DiveEntry, "elsewhere"), [Reef]);
        Assert.Equal([null, Reef], edited.DiveSites);
        edited.Position.Latitude = "-33.9";
        Assert.Equal((true, "elsewhere", -33.9), (edited.HasDataToUpdate, edited.Result.LinkRefID, edited.Result.Latitude));
        edited.ChosenDiveSite = 1;
        Assert.Equal("reef", edited.Result.LinkRefID);
    }

    [Fact]
    public void An_exit_has_no_dive_site()
    {
        var edited = new EditedWaypoint(Point(MapWaypointType.DiveExit, ""), [Reef]) { ChosenDiveSite = 1 };
        Assert.Equal((false, false, ""), (edited.HasDiveSites, edited.HasDataToUpdate, edited.Result.LinkRefID));
    }

    private static MapWaypoint Point(MapWaypointType type, string site) => new(-33.8689, 151.2094, site) { MapWaypointInfo = new() { MapWaypointType = type } };
}
