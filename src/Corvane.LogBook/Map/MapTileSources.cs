namespace Corvane.LogBook.Map;

/// <summary>The tiles that this deployment has.</summary>
public static class MapTileSources
{
    public static bool HasChoice => MapServices.HasSatelliteTiles;

    /// <summary>The kind of map that the diver has chosen, if this deployment has it.</summary>
    public static MapTerrainType Current => HasChoice ? LocationPreferences.GetTerrainPreference() : MapTerrainType.Street;

    public static IResolveTileUrls GetCurrentTileResolver() => Current == MapTerrainType.Street
        ? new OsmTileUrlResolver(MapServices.StreetTiles)
        : new MapTilerUrlResolver(MapServices.SatelliteTiles, MapServices.SatelliteTilesKey);
}
