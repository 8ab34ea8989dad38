using Corvane.Dives;

namespace Corvane.LogBook.Map;

/// <summary>A marker on the map: the tip of its pin is at the point.</summary>
public readonly record struct PlacedMarker(MapWaypoint Waypoint, double X, double Y)
{
    /// <summary>Width of the pin in pixels.</summary>
    public const double Width = 24;
    public const double Height = 32;

    public bool Contains((double X, double Y) point) => Math.Abs(point.X - X) <= Width / 2 && point.Y <= Y && point.Y >= Y - Height;
}
