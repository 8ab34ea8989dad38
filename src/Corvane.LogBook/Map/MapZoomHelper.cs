namespace Corvane.LogBook.Map;

/// <summary>How near the map can come, and what it shows then.</summary>
public static class MapZoomHelper
{
    public const double MinZoom = 5;
    public const double MaxZoom = 19.5;
    public const double DefaultZoom = 16.25;

    /// <summary>Used to show a single dive site.</summary>
    public const double DiveSiteZoom = 17;

    /// <summary>The height of the map for which <see cref="TileDistanceZoomMap"/> holds.</summary>
    private const double HeightOfDistances = 1024;

    /// <summary>How many metres the map shows from north to south, by zoom.</summary>
    private static readonly int[] TileDistanceZoomMap =
    [
        200375040, 100188160, 50094080, 25047040, 12523392, 6261760, 3130880, 1565440, 782720, 391360, 195673, 97843,
        48290, 24460, 12230, 6115, 3058, 1529, 764, 382, 191, 96, 48, 24,
    ];

    /// <summary>The nearest whole zoom at which a map of this height shows the distance; the least when no zoom does.</summary>
    public static double ForDistance(double meters, double height)
    {
        var distance = meters * HeightOfDistances / Math.Max(1, height);
        for (var zoom = (int)MaxZoom; zoom >= MinZoom; zoom--)
        {
            if (distance < TileDistanceZoomMap[zoom]) return zoom;
        }

        return MinZoom;
    }
}
