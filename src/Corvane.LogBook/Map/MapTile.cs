using System.Globalization;

namespace Corvane.LogBook.Map;

/// <summary>One of the squares of which the map is made. See <see cref="LocationHelper"/>.</summary>
public readonly record struct MapTile(int Zoom, int Column, int Row)
{
    /// <summary>The tiles of the next zoom that show the same.</summary>
    public IEnumerable<MapTile> Quarters
    {
        get
        {
            for (var i = 0; i < 4; i++) yield return new(Zoom + 1, Column * 2 + i % 2, Row * 2 + i / 2);
        }
    }

    /// <summary>The coarser tile that contains this one, so many zoom levels out.</summary>
    public MapTile GetAncestor(int levels) => new(Zoom - levels, Column >> levels, Row >> levels);

    /// <summary>Its name in the cache, with the position of its north-western corner.</summary>
    public string GetTileKey(string keyPrefix)
    {
        var (longitude, latitude) = LocationHelper.TileToWorldPos(Column, Row, Zoom);
        return string.Create(CultureInfo.InvariantCulture, $"{keyPrefix}_tile_{Zoom}_{(double)(float)latitude}_{(double)(float)longitude}");
    }
}
