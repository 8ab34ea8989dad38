namespace Corvane.LogBook.Map;

/// <summary>The pictures of which the map is made.</summary>
public enum MapTerrainType
{
    Satellite = 0,
    Street = 1,
}
