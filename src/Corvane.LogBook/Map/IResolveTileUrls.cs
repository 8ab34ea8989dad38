namespace Corvane.LogBook.Map;

/// <summary>A server of map tiles.</summary>
public interface IResolveTileUrls
{
    /// <summary>What the map has to say about where it comes from.</summary>
    string Credit { get; }

    /// <summary>The page that says more; may be empty.</summary>
    string CreditPage { get; }

    /// <summary>Tells its tiles from those of others in the cache.</summary>
    string GetTileFrameworkKeyPrefix();

    /// <summary>What lies behind the path may be an access key.</summary>
    Uri GetWebRequestForTile(MapTile tile);
}
