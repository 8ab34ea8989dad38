using Corvane.Dives;

namespace Corvane.LogBook.Map;

/// <summary>The markers on a map: dive sites, and above them the points of dives. The first in each list lies on top.</summary>
public sealed class MapMarkers(CVMapController map)
{
    public IReadOnlyList<MapWaypoint> Waypoints { get; set; } = [];
    public IReadOnlyList<MapWaypoint> DiveSites { get; set; } = [];

    /// <summary>Those that can be seen, from the top one down.</summary>
    public IEnumerable<PlacedMarker> InView
    {
        get
        {
            foreach (var waypoint in Waypoints.Concat(DiveSites))
            {
                if (map.LocationToPosition(waypoint.Latitude, waypoint.Longitude) is not var (x, y)) continue;
                var (right, down) = (x + PlacedMarker.Width / 2, y);
                if (right > 0 && right - PlacedMarker.Width < map.Width && down > 0 && down - PlacedMarker.Height < map.Height) yield return new(waypoint, x, y);
            }
        }
    }

    public MapWaypoint? Find((double X, double Y) point) => InView.Where(marker => marker.Contains(point)).Select(marker => marker.Waypoint).FirstOrDefault();
}
