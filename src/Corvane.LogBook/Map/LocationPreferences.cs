namespace Corvane.LogBook.Map;

/// <summary>What the diver has chosen for the map.</summary>
public static class LocationPreferences
{
    private const string TerrainTypePref = "TerrainTypePref";

    public static MapTerrainType GetTerrainPreference() => (MapTerrainType)Preferences.GetInt(TerrainTypePref);

    public static void SetTerrainPreference(MapTerrainType preference) => Preferences.SetInt(TerrainTypePref, (int)preference);
}
