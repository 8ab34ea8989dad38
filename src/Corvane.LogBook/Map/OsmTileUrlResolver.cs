using static System.FormattableString;

namespace Corvane.LogBook.Map;

/// <summary>The server of the street map.</summary>
/// <param name="address">Without a slash at its end.</param>
public sealed class OsmTileUrlResolver(string address) : IResolveTileUrls
{
    public string Credit => MapServices.StreetTilesCredit;

    public string CreditPage => MapServices.StreetTilesCreditPage;

    public string GetTileFrameworkKeyPrefix() => "OSM";

    public Uri GetWebRequestForTile(MapTile tile) => new(address + Invariant($"/{tile.Zoom}/{tile.Column}/{tile.Row}.png"));
}
