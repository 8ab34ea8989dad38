namespace Corvane.Dives;

/// <summary>A part of the map, in decimal degrees.</summary>
public readonly record struct BoundingBox(double MinLat, double MinLon, double MaxLat, double MaxLon);
