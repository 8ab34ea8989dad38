/*
 * Passes button clicks on to the map given to Init, and works out which buttons to show again
 * whenever that map's waypoints are replaced.
 */
using Avalonia.Controls;
using Corvane.LogBook.Map;

namespace Corvane.App.Map;

/// <summary>The buttons on the map. Those that could do nothing are hidden.</summary>
public partial class GPSControlBar : UserControl
{
    private LocationMap? _locationMap;

    public GPSControlBar() => InitializeComponent();

    /// <summary>
    /// Call once per bar: a second call adds every handler again, so one click on Terrain would
    /// toggle twice.
    /// </summary>
    public void Init(LocationMap locationMap)
    {
        _locationMap = locationMap;
        Terrain.Click += (_, _) => locationMap.ToggleTerrainType();
        UserLocation.Click += (_, _) => _ = locationMap.CenterOnUserLocation();
        FirstWaypoint.Click += (_, _) => locationMap.CenterOnFirstWaypoint();
        In.Click += (_, _) => locationMap.View.ZoomTheMap(zoomIn: true);
        Out.Click += (_, _) => locationMap.View.ZoomTheMap(zoomIn: false);
        Update();
    }

    public void Update()
    {
        Terrain.IsVisible = MapTileSources.HasChoice;
        UserLocation.IsVisible = UserPositionLocationService.LocationServicesEnabled();
        // Without a map the count is null, which compares as false and hides the button.
        FirstWaypoint.IsVisible = _locationMap?.Waypoints.Count > 0;
    }
}
