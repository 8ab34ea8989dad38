namespace Corvane.LogBook.Map;

/// <summary>Where on the map a tile lies: its upper left corner and its width.</summary>
public readonly record struct CVTileBuildParams(MapTile Tile, double X, double Y, double Size);
