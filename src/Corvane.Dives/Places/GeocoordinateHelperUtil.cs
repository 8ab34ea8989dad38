namespace Corvane.Dives;

/// <summary>Latitudes and longitudes in decimal degrees, north and east positive. Stored ones have six decimals: a tenth of a metre.</summary>
public static class GeocoordinateHelperUtil
{
    private const double LatitudeRange = 90;
    private const double LongitudeRange = 180;
    private const double Steps = 1_000_000;

    public static double ClampDoubleLength(double value) => Math.Round(value * Steps) / Steps;

    public static double ClampLatitude(double latitude) => ClampDoubleLength(Math.Clamp(latitude, -LatitudeRange, LatitudeRange));

    public static double ClampLongitude(double longitude) => ClampDoubleLength(Math.Clamp(longitude, -LongitudeRange, LongitudeRange));

    /// <summary>Whether this is a place on earth. Both 0 stand for a position that is not known.</summary>
    public static bool IsPosition(double latitude, double longitude)
        => Math.Abs(latitude) <= LatitudeRange && Math.Abs(longitude) <= LongitudeRange && (latitude != 0 || longitude != 0);
}
