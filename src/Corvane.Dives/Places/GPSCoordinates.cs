namespace Corvane.Dives;

/// <summary>A place on earth in decimal degrees, north and east positive. Both 0 stand for no place.</summary>
public readonly record struct GPSCoordinates
{
    public GPSCoordinates(double latitude, double longitude)
    {
        // What is no number counts as no place: a map that went there could never leave again.
        if (double.IsNaN(latitude) || double.IsNaN(longitude)) return;
        (Latitude, Longitude) = (GeocoordinateHelperUtil.ClampLatitude(latitude), GeocoordinateHelperUtil.ClampLongitude(longitude));
    }

    public double Latitude { get; }
    public double Longitude { get; }
}
