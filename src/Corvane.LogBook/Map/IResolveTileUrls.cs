namespace Corvane.LogBook.Map;

/// <summary>A server of map tiles.</summary>
public interface IResolveTileUrls
{
    /// <summary>The source that has to be named on the map.</summary>
    string Credit { get; }

    /// <summary>Address of a web page about the source; may be empty.</summary>
    string CreditPage { get; }

    /// <summary>Begins the names of the server's tiles in the cache, to tell them from those of other servers.</summary>
    string GetTileFrameworkKeyPrefix();

    /// <summary>The query may hold an access key, so only the address without it is logged.</summary>
    Uri GetWebRequestForTile(MapTile tile);
}
