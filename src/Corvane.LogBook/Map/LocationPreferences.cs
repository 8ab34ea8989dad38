namespace Corvane.LogBook.Map;

/// <summary>What the diver has chosen for the map.</summary>
public static class LocationPreferences
{
    private const string TerrainTypePref = "TerrainTypePref";

    /// <summary>Tells all open maps that the diver has chosen another kind of map.</summary>
    public static event Action? TerrainPreferenceChanged;

    public static MapTerrainType GetTerrainPreference() => (MapTerrainType)Preferences.GetInt(TerrainTypePref);

    public static void SetTerrainPreference(MapTerrainType preference)
    {
        Preferences.SetInt(TerrainTypePref, (int)preference);
        TerrainPreferenceChanged.Raise();
    }
}
