using Corvane.Dives;
using Corvane.LogBook.Map;

namespace Corvane.LogBook.Tests.Map;

public sealed class MapClickControllerTests
{
    private readonly MapClickController _taps = new();

    [Fact]
    public void Taps_on_one_marker_open_its_menu_and_come_nearer_by_turns()
    {
        Assert.Equal(MapTap.OpensMarkerMenu, _taps.Tap(Site("Reef"), hadMenu: false));
        // The marker was made anew, under another name.
        Assert.Equal(MapTap.ZoomsToMarker, _taps.Tap(Site("Blue Reef"), hadMenu: true));
        Assert.Equal(MapTap.OpensMarkerMenu, _taps.Tap(Site("Blue Reef"), hadMenu: false));
        // Escape has closed it.
        Assert.Equal(MapTap.OpensMarkerMenu, _taps.Tap(Site("Blue Reef"), hadMenu: false));
    }

    [Fact]
    public void A_tap_on_another_marker_opens_that_ones_menu()
    {
        _taps.Tap(Point("Dive 1: Entry"), hadMenu: false);
        Assert.Equal(MapTap.OpensMarkerMenu, _taps.Tap(Point("Dive 2: Entry"), hadMenu: true));
        Assert.Equal(MapTap.OpensMarkerMenu, _taps.Tap(Point("Dive 1: Entry"), hadMenu: true));
    }

    [Fact]
    public void A_tap_beside_an_open_menu_only_closes_it()
    {
        _taps.Tap(Site("Reef"), hadMenu: false);
        Assert.Equal(MapTap.ClosesMenus, _taps.Tap(null, hadMenu: true));
        Assert.Equal(MapTap.OpensPlacementMenu, _taps.Tap(null, hadMenu: false));
        Assert.Equal(MapTap.OpensMarkerMenu, _taps.Tap(Site("Reef"), hadMenu: true));
    }

    [Fact]
    public void Who_moves_the_map_begins_anew()
    {
        _taps.Tap(Site("Reef"), hadMenu: false);
        _taps.Drag();
        Assert.Equal(MapTap.OpensMarkerMenu, _taps.Tap(Site("Reef"), hadMenu: false));
    }

    private static MapWaypoint Site(string name)
        => new(new GeolocationSite { UniqueId = "reef", Name = name, Latitude = 1, Longitude = 2 }) { MapWaypointInfo = new() { MapWaypointType = MapWaypointType.DiveSite } };

    private static MapWaypoint Point(string name)
        => new(1, 2) { MapWaypointInfo = new() { MapWaypointType = MapWaypointType.DiveEntry, CustomDisplayName = name } };
}
