using Corvane.Dives;
using Corvane.LogBook.DiveSites;

namespace Corvane.LogBook.Map;

/// <summary>The dive sites in the area that a map shows, and around it.</summary>
public sealed class DiveSiteWaypointDisplay(CVMapController map)
{
    private const double DistanceThatCounts = 2;

    private IReadOnlyList<(GPSCoordinates Min, GPSCoordinates Max)> _ranges = [];
    private int _reloads;

    /// <summary>The <see cref="Waypoints"/> have been loaded anew.</summary>
    public event Action? Changed;

    public IReadOnlyList<MapWaypoint> Waypoints { get; private set; } = [];

    public static IReadOnlyList<MapWaypoint> ConvertDivesitesToWaypoints(IEnumerable<GeolocationSite> siteData)
        => [.. siteData.Select(site => new MapWaypoint(site) { MapWaypointInfo = new() { SiteInfo = site, MapWaypointType = MapWaypointType.DiveSite } })];

    /// <summary>Loads the dive sites anew if the map has left the area for which they were loaded.</summary>
    public Task FollowMap(IWantADiveSite repository)
        => map.GetCoordinateRanges().All(shown => _ranges.Any(range => Contains(range, shown))) ? Task.CompletedTask : UpdateDiveSites(repository);

    /// <summary>Loads the dive sites anew. Of several loads at once only the newest counts.</summary>
    public async Task UpdateDiveSites(IWantADiveSite repository)
    {
        var reload = ++_reloads;
        _ranges = map.GetCoordinateRanges(margin: Math.Max(map.Width, map.Height) / 2);
        var sites = new List<GeolocationSite>();
        try
        {
            foreach (var (min, max) in _ranges) sites.AddRange(await repository.GetAllSitesWithinRange(min, max, "en"));
        }
        catch
        {
            // The next move of the map asks again.
            if (reload == _reloads) _ranges = [];
            throw;
        }

        if (reload != _reloads) return;
        Waypoints = ConvertDivesitesToWaypoints(sites);
        Changed.Raise();
    }

    /// <summary>Both corners lie more than 2 km from where they were when the sites were last asked for.</summary>
    public bool MapRangeIsDifferent(GPSCoordinates min, GPSCoordinates max)
        => _ranges is not [var (formerMin, formerMax), ..]
            || (GeocoordinateHaversine.Distance(min, formerMin) > DistanceThatCounts && GeocoordinateHaversine.Distance(max, formerMax) > DistanceThatCounts);

    private static bool Contains((GPSCoordinates Min, GPSCoordinates Max) range, (GPSCoordinates Min, GPSCoordinates Max) other)
        => range.Min.Latitude <= other.Min.Latitude && range.Min.Longitude <= other.Min.Longitude
            && other.Max.Latitude <= range.Max.Latitude && other.Max.Longitude <= range.Max.Longitude;
}
