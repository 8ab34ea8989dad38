namespace Corvane.LogBook.Map;

/// <summary>What a tap on the map does, besides closing the menus that are open there.</summary>
public enum MapTap
{
    ClosesMenus,
    OpensMarkerMenu,
    ZoomsToMarker,

    /// <summary>Asks what shall be placed at that spot.</summary>
    OpensPlacementMenu,
}
