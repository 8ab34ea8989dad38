using Corvane.Dives;
using Corvane.LogBook.DiveSites;
using Corvane.LogBook.Map;

namespace Corvane.LogBook.Tests.Map;

public sealed class DiveSiteWaypointDisplayTests : IWantADiveSite
{
    private readonly CVMapController _map = new();
    private readonly List<(GPSCoordinates Min, GPSCoordinates Max, TaskCompletionSource<IReadOnlyList<GeolocationSite>> Answer)> _questions = [];
    private readonly DiveSiteWaypointDisplay _display;

    public DiveSiteWaypointDisplayTests()
    {
        _map.SetSize(800, 600);
        _map.SetZoom(12);
        _map.GoTo(new(28.5721, 34.5375));
        _display = new(_map);
    }

    [Fact]
    public void Of_several_reloads_the_newest_counts()
    {
        _ = _display.UpdateDiveSites(this);
        _ = _display.UpdateDiveSites(this);
        Answer(1, "new");
        Answer(0, "old");
        Assert.Equal(["new"], _display.Waypoints.Select(waypoint => waypoint.LinkRefID));
        Assert.Equal(MapWaypointType.DiveSite, _display.Waypoints[0].MapWaypointInfo.MapWaypointType);
    }

    [Fact]
    public void Sites_are_asked_for_again_only_where_the_map_has_not_been()
    {
        _ = _display.FollowMap(this);
        Answer(0, "site");
        _map.PanTheMap(100, 50);
        _map.ZoomTheMap(zoomIn: true);
        _ = _display.FollowMap(this);
        Assert.Single(_questions);
        _map.PanTheMap(2000, 0);
        _ = _display.FollowMap(this);
        Assert.Equal(2, _questions.Count);
        Assert.True(_questions[1].Min.Longitude < _map.PositionToLocation((0, 0)).Longitude);
    }

    [Fact]
    public async Task After_a_failure_the_next_look_asks_again()
    {
        var asking = _display.FollowMap(this);
        _questions[0].Answer.SetException(new IOException());
        await Assert.ThrowsAsync<IOException>(() => asking);
        _ = _display.FollowMap(this);
        Answer(1, "site");
        Assert.Single(_display.Waypoints);
    }

    [Fact]
    public void Around_longitude_180_both_sides_show_their_sites()
    {
        _map.GoTo(new(-16.85, 179.97));
        _ = _display.FollowMap(this);
        Answer(0, "west");
        Answer(1, "east");
        Assert.Equal((180, -180), (_questions[0].Max.Longitude, _questions[1].Min.Longitude));
        Assert.Equal(["west", "east"], _display.Waypoints.Select(waypoint => waypoint.LinkRefID));
    }

    GeolocationSite? IWantADiveSite.GetDiveSiteWithID(string siteID) => null;

    Task<IReadOnlyList<GeolocationSite>> IWantADiveSite.GetAllSitesWithinRange(GPSCoordinates minCoordinates, GPSCoordinates maxCoordinates, string languageCode)
    {
        _questions.Add((minCoordinates, maxCoordinates, new()));
        return _questions[^1].Answer.Task;
    }

    private void Answer(int question, string id) => _questions[question].Answer.SetResult([new GeolocationSite { UniqueId = id }]);
}
