using static System.FormattableString;

namespace Corvane.LogBook.Map;

/// <summary>The street map.</summary>
/// <param name="address">Of its server.</param>
public sealed class OsmTileUrlResolver(string address) : IResolveTileUrls
{
    public string Credit => MapServices.StreetTilesCredit;

    public string CreditPage => MapServices.StreetTilesCreditPage;

    public string GetTileFrameworkKeyPrefix() => "OSM";

    public Uri GetWebRequestForTile(MapTile tile) => new(address + Invariant($"/{tile.Zoom}/{tile.Column}/{tile.Row}.png"));
}
