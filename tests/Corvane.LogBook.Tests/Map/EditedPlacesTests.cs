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
    [InlineData("Shelly Beach", "Manly", "-33.8688", false)]
    [InlineData("SHELLY beach", "MANLY", "-33.8688", false)]
    [InlineData("Sh", "Manly", "-33.8688", false)]
    [InlineData("Shelly", "Manly", "-33.8688", true)]
    [InlineData("Shelly Beach", "", "-33.8688", true)]
    [InlineData("Shelly Beach", "Manly", "-33.86880", true)]
    [InlineData("Shelly", "Manly", "", false)]
    [InlineData("Shelly", "Manly", "95", false)]
    [InlineData("Shelly", "Manly", "south", false)]
    public void A_changed_site_can_be_saved_while_its_fields_are_coordinates(string name, string location, string latitude, bool canBeSaved)
    {
        Assert.Equal(canBeSaved, Edit(Reef).HasDataToUpdate);
        Assert.False(Edit(Reef with { IsReadOnly = true }).HasDataToUpdate);

        EditedDiveSite Edit(GeolocationSite site) => new(site) { Name = name, Location = location, Position = { Latitude = latitude } };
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
