using static System.FormattableString;

namespace Corvane.LogBook.Map;

/// <summary>The server of satellite pictures.</summary>
/// <param name="address">With the path to the pictures.</param>
public sealed class MapTilerUrlResolver(string address, string apiKey) : IResolveTileUrls
{
    public string Credit => MapServices.SatelliteTilesCredit;

    public string CreditPage => MapServices.SatelliteTilesCreditPage;

    public string GetTileFrameworkKeyPrefix() => "MT";

    public Uri GetWebRequestForTile(MapTile tile)
        => new(address + Invariant($"{tile.Zoom}/{tile.Column}/{tile.Row}.jpg?key={Uri.EscapeDataString(apiKey)}"));
}
