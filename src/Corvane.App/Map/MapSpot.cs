using Avalonia;
using Corvane.Dives;

namespace Corvane.App.Map;

/// <summary>A spot on the map that the diver has tapped or clicked.</summary>
/// <param name="Point">On the map.</param>
/// <param name="Marker">What is marked there, if anything.</param>
public sealed record MapSpot(Point Point, GPSCoordinates Place, MapWaypoint? Marker);
