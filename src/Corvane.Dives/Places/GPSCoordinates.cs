namespace Corvane.Dives;

/// <summary>A place on earth in decimal degrees, north and east positive. Both 0 stand for no place.</summary>
public readonly record struct GPSCoordinates
{
    public GPSCoordinates(double latitude, double longitude)
    {
        // A map would never find back from a place that is no number.
        if (double.IsNaN(latitude) || double.IsNaN(longitude)) return;
        (Latitude, Longitude) = (GeocoordinateHelperUtil.ClampLatitude(latitude), GeocoordinateHelperUtil.ClampLongitude(longitude));
    }

    public double Latitude { get; }
    public double Longitude { get; }
}
