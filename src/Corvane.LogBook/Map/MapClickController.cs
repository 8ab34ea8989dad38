using Corvane.Dives;

namespace Corvane.LogBook.Map;

/// <summary>
/// Decides what the taps on a map mean. On one marker they take turns: the first opens its menu, the second comes nearer, the
/// third opens the menu again. So does the second when the menu has been closed meanwhile.
/// </summary>
public sealed class MapClickController
{
    private MapWaypoint? _lastMarkerInteractedWith;

    /// <param name="marker">What was tapped; none for a bare spot.</param>
    /// <param name="hadMenu">A menu was open when the finger came down.</param>
    public MapTap Tap(MapWaypoint? marker, bool hadMenu)
    {
        var isSecond = hadMenu && marker is not null && _lastMarkerInteractedWith is { } last && IsSamePlace(marker, last);
        _lastMarkerInteractedWith = isSecond ? null : marker;
        if (isSecond) return MapTap.ZoomsToMarker;
        if (marker is not null) return MapTap.OpensMarkerMenu;
        return hadMenu ? MapTap.ClosesMenus : MapTap.OpensPlacementMenu;
    }

    /// <summary>The diver has moved the map: the next tap on a marker counts as the first.</summary>
    public void Drag() => _lastMarkerInteractedWith = null;

    /// <summary>Markers are made anew at any time, so a marker is told by what it marks. A site may get another name meanwhile.</summary>
    private static bool IsSamePlace(MapWaypoint a, MapWaypoint b) => a.MapWaypointInfo.MapWaypointType == b.MapWaypointInfo.MapWaypointType
        && (a.MapWaypointInfo.MapWaypointType == MapWaypointType.DiveSite
            ? a.LinkRefID == b.LinkRefID
            : a.MapWaypointInfo.CustomDisplayName == b.MapWaypointInfo.CustomDisplayName && !GeocoordinateHelperUtil.CoordinatesAreDifferent(a.Position, b.Position));
}
