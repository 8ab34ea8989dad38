using Corvane.Dives;

namespace Corvane.LogBook.Map;

/// <summary>What is marked on a map: the points of the dives, and below them the dive sites. Of each the first lies above the others.</summary>
public sealed class MapMarkers(CVMapController map)
{
    public IReadOnlyList<MapWaypoint> Waypoints { get; set; } = [];
    public IReadOnlyList<MapWaypoint> DiveSites { get; set; } = [];

    /// <summary>Those that can be seen, from the top one down.</summary>
    public IEnumerable<PlacedMarker> InView => Waypoints.Concat(DiveSites).Select(Place).OfType<PlacedMarker>();

    public MapWaypoint? Find((double X, double Y) point) => InView.Where(marker => marker.Contains(point)).Select(marker => marker.Waypoint).FirstOrDefault();

    private PlacedMarker? Place(MapWaypoint waypoint)
        => map.LocationToPosition(waypoint.Latitude, waypoint.Longitude) is var (x, y)
            && x > -PlacedMarker.Width && x < map.Width + PlacedMarker.Width && y > 0 && y < map.Height + PlacedMarker.Height
            ? new(waypoint, x, y)
            : null;
}
