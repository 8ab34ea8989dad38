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

    /// <summary>As stored, which may be out of range; <see cref="Position"/> never is.</summary>
    public double Latitude { get; init; }

    public double Longitude { get; init; }

    /// <summary>The dive site's id; empty when the point is not one of the diver's sites.</summary>
    public string? LinkRefID { get; init; } = "";

    /// <summary>Never stored: the field that holds the point tells what it is.</summary>
    [JsonIgnore]
    public MapWaypointInfo MapWaypointInfo { get; init; } = new();

    /// <summary>The stored position, brought into the valid ranges.</summary>
    [JsonIgnore]
    public GPSCoordinates Position => new(Latitude, Longitude);
}
