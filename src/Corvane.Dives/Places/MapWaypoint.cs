namespace Corvane.Dives;

/// <summary>Where a dive began or ended, and the dive site that this was.</summary>
public sealed class MapWaypoint
{
    public MapWaypoint()
    {
    }

    public MapWaypoint(double latitude, double longitude, string linkRefId = "")
    {
        Latitude = GeocoordinateHelperUtil.ClampLatitude(latitude);
        Longitude = GeocoordinateHelperUtil.ClampLongitude(longitude);
        LinkRefID = linkRefId;
    }

    public double Latitude { get; set; }
    public double Longitude { get; set; }

    /// <summary>The dive site's id; empty when the point is not one of the diver's sites.</summary>
    public string? LinkRefID { get; set; } = "";
}
