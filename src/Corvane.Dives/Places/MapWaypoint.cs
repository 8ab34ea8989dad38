using Newtonsoft.Json;

namespace Corvane.Dives;

/// <summary>Where a dive began or ended, and the dive site that this was.</summary>
public sealed record MapWaypoint
{
    public MapWaypoint()
    {
    }

    public MapWaypoint(double latitude, double longitude, string linkRefId = "")
        : this(new GPSCoordinates(latitude, longitude), linkRefId)
    {
    }

    public MapWaypoint(GPSCoordinates position, string linkRefId = "")
        => (Latitude, Longitude, LinkRefID) = (position.Latitude, position.Longitude, linkRefId);

    public MapWaypoint(GeolocationSite site)
        : this(site.Position, site.UniqueId) => MapWaypointInfo = new() { SiteInfo = site };

    /// <summary>As it is stored, which may be off the earth.</summary>
    public double Latitude { get; init; }

    public double Longitude { get; init; }

    /// <summary>The dive site's id; empty when the point is not one of the diver's sites.</summary>
    public string? LinkRefID { get; init; } = "";

    /// <summary>Never stored: what the point is, says the field that holds it.</summary>
    [JsonIgnore]
    public MapWaypointInfo MapWaypointInfo { get; init; } = new();

    /// <summary>Within its ranges, whatever is stored.</summary>
    [JsonIgnore]
    public GPSCoordinates Position => new(Latitude, Longitude);
}
