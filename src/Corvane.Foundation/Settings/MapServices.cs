namespace Corvane.Foundation;

/// <summary>
/// The servers behind the map, and the credits that they ask for. They belong to the <see cref="Deployment"/>; what needs a key is
/// offered only where that has one.
/// </summary>
public static class MapServices
{
    /// <summary>The tiles' address, to which zoom, column and row are added: "/5/16/11.png".</summary>
    public static string StreetTiles { get; } = Deployment.Get("StreetTiles", "https://tile.openstreetmap.org");

    public static string StreetTilesCredit { get; } = Deployment.Get("StreetTilesCredit", "© OpenStreetMap contributors");
    public static string StreetTilesCreditPage { get; } = Deployment.Get("StreetTilesCreditPage", "https://www.openstreetmap.org/copyright");

    /// <summary>Ends in "/tiles/satellite-v2/"; "5/16/11.jpg?key=…" comes behind it.</summary>
    public static string SatelliteTiles { get; } = Deployment.Get("SatelliteTiles");

    public static string SatelliteTilesKey { get; } = Deployment.Get("SatelliteTilesKey");
    public static string SatelliteTilesCredit { get; } = Deployment.Get("SatelliteTilesCredit");
    public static string SatelliteTilesCreditPage { get; } = Deployment.Get("SatelliteTilesCreditPage");

    /// <summary>Ends in "/v1".</summary>
    public static string PlaceSearch { get; } = Deployment.Get("PlaceSearch");

    public static string PlaceSearchKey { get; } = Deployment.Get("PlaceSearchKey");

    public static bool HasSatelliteTiles => SatelliteTiles.Length > 0 && SatelliteTilesKey.Length > 0;
    public static bool HasPlaceSearch => PlaceSearch.Length > 0 && PlaceSearchKey.Length > 0;
}
