using SkiaSharp;

namespace Corvane.LogBook.Map;

/// <summary>A part of a tile's picture and the square of the map that it fills.</summary>
public readonly record struct MapTilePart(TilePicture Picture, SKRect Part, double X, double Y, double Size);
