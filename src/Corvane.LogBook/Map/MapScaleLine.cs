using Corvane.Dives;

namespace Corvane.LogBook.Map;

/// <summary>A line as long as a round distance on the map.</summary>
/// <param name="Width">In pixels.</param>
public readonly record struct MapScaleLine(double Kilometres, double Width)
{
    /// <summary>The longest such line up to a given width. It is right for the middle of the map.</summary>
    public static MapScaleLine Of(CVMapController map, double longest)
    {
        var (x, y) = (map.Width / 2, map.Height / 2);
        var distance = GeocoordinateHaversine.Distance(map.PositionToLocation((x - longest / 2, y)), map.PositionToLocation((x + longest / 2, y)));
        var power = Math.Pow(10, Math.Floor(Math.Log10(distance)));
        var round = (distance / power) switch { >= 5 => 5, >= 2 => 2, _ => 1 } * power;
        return new(round, longest * round / distance);
    }
}
