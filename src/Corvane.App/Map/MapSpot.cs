using Avalonia;
using Corvane.Dives;

namespace Corvane.App.Map;

/// <summary>A spot on the map that the diver has tapped or clicked.</summary>
/// <param name="Point">Counted from the top left corner of the map.</param>
/// <param name="Marker">The marker at this spot, if any.</param>
public sealed record MapSpot(Point Point, GPSCoordinates Place, MapWaypoint? Marker);
