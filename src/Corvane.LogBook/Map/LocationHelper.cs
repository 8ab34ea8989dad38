namespace Corvane.LogBook.Map;

/// <summary>
/// The world as square tiles: one at zoom 0, and each has four on the next. Columns count eastward from longitude -180, rows
/// southward from the northern edge, where the Mercator projection ends at latitude 85.05.
/// </summary>
public static class LocationHelper
{
    private const double MetersPerLongitudeOnEquator = 111319.9;
    private const double MetersPerLatitude = 111132.9;

    /// <summary>The column and row of the tile in which a place lies. The fractions say where in the tile.</summary>
    public static (double X, double Y) WorldToTilePos(double lon, double lat, int zoom)
    {
        var tiles = double.Exp2(zoom);
        var latitude = double.DegreesToRadians(lat);
        return ((lon + 180) / 360 * tiles, (1 - Math.Log(Math.Tan(latitude) + 1 / Math.Cos(latitude)) / Math.PI) / 2 * tiles);
    }

    /// <summary>The place at a column and row: whole numbers give the north-western corner of a tile.</summary>
    public static (double Longitude, double Latitude) TileToWorldPos(double tileX, double tileY, int zoom)
    {
        var tiles = double.Exp2(zoom);
        return (Wrap(tileX / tiles * 360 - 180), double.RadiansToDegrees(Math.Atan(Math.Sinh(Math.PI - tileY * 2 * Math.PI / tiles))));
    }

    /// <summary>The same longitude above -180 and up to 180.</summary>
    public static double Wrap(double longitude)
    {
        var rest = longitude % 360;
        return rest > 180 ? rest - 360 : rest <= -180 ? rest + 360 : rest;
    }

    /// <summary>Accurate enough up to some kilometres.</summary>
    /// <param name="from">Longitude and latitude.</param>
    /// <param name="to">Longitude and latitude.</param>
    public static double GetDistanceInMeters((double X, double Y) from, (double X, double Y) to)
    {
        var (longitude, latitude) = MeterToLongLat(from);
        return double.Hypot(Wrap(from.X - to.X) / longitude, (from.Y - to.Y) / latitude);
    }

    /// <summary>The degrees of longitude and of latitude that a metre is at a place.</summary>
    public static (double X, double Y) MeterToLongLat((double X, double Y) location)
        => (1 / (Math.Cos(double.DegreesToRadians(location.Y)) * MetersPerLongitudeOnEquator), 1 / MetersPerLatitude);
}
