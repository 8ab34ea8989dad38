namespace Corvane.Dives;

/// <summary>Distances along the surface of the earth.</summary>
public static class GeocoordinateHaversine
{
    /// <summary>The earth's radius in kilometres.</summary>
    public const double Radius = 6371;

    /// <summary>In kilometres.</summary>
    public static double Distance(GPSCoordinates pos1, GPSCoordinates pos2)
    {
        var north = Math.Sin(ToRadian(pos2.Latitude - pos1.Latitude) / 2);
        var east = Math.Sin(ToRadian(pos2.Longitude - pos1.Longitude) / 2);
        var haversine = north * north + Math.Cos(ToRadian(pos1.Latitude)) * Math.Cos(ToRadian(pos2.Latitude)) * east * east;
        return 2 * Math.Asin(Math.Min(1, Math.Sqrt(haversine))) * Radius;
    }

    public static double ToRadian(double degrees) => degrees * (Math.PI / 180);
}
