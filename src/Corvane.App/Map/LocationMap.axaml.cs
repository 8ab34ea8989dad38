using Avalonia;
using Avalonia.Controls;
using Avalonia.Layout;
using Corvane.App.Widgets;
using Corvane.Dives;
using Corvane.LogBook.DiveSites;
using Corvane.LogBook.Map;

namespace Corvane.App.Map;

/// <summary>
/// The map with the points of dives and the diver's dive sites. <see cref="View"/> says which part of the world it shows.
/// </summary>
public partial class LocationMap : UserControl
{
    private readonly DiveSiteWaypointDisplay _diveSites;
    private readonly UserPositionLocationService _userLocation = new();

    public LocationMap()
    {
        InitializeComponent();
        _diveSites = new(View);
        _diveSites.Changed += () =>
        {
            Surface.Markers.DiveSites = _diveSites.Waypoints;
            Surface.InvalidateVisual();
        };
        View.Changed += () =>
        {
            MapScale.Show(View);
            UpdateDiveSites(all: false);
        };
        Surface.SpotTapped += spot => SpotTapped.Raise(spot);
        Surface.Dragged += () => Dragged.Raise();
        Surface.IsIncompleteChanged += isIncomplete => Notice.IsVisible = isIncomplete;
        Credit.Click += (_, _) => ButtonUrlOpener.OpenURL(Surface.Tiles.Source!.CreditPage);
        ControlBar.Init(this);
    }

    /// <summary>The diver has tapped or clicked the map, with either button of the mouse.</summary>
    public event Action<MapSpot>? SpotTapped;

    /// <summary>The diver has moved or zoomed the map, so a menu opened at one of its points no longer fits.</summary>
    public event Action? Dragged;

    public CVMapController View => Surface.View;

    public CVMapTileController Tiles => Surface.Tiles;

    /// <summary>The points of the dives on display. Of several at one place the first lies above the others.</summary>
    public IReadOnlyList<MapWaypoint> Waypoints
    {
        get => Surface.Markers.Waypoints;
        set
        {
            Surface.Markers.Waypoints = value;
            Surface.InvalidateVisual();
            ControlBar.Update();
        }
    }

    /// <summary>The dive sites to show, wherever the map is moved.</summary>
    public DiveSiteRepository? DiveSites { get; set; }

    /// <summary>The marker drawn with a ring around it, if any.</summary>
    public MapWaypoint? Highlighted
    {
        get => Surface.Highlighted;
        set => Surface.Highlighted = value;
    }

    /// <summary>
    /// False for a small map that can only be tapped. It has no room for buttons and texts, and leaves the wheel to the list around
    /// it.
    /// </summary>
    public bool IsMovable
    {
        get => Surface.IsMovable;
        set
        {
            Surface.IsMovable = Surface.Focusable = ControlBar.IsVisible = Scale.IsVisible = NoticeText.IsVisible = value;
            // In the corner of a small map it covers no pin.
            Notice.Margin = value ? new(8, 52, 8, 8) : new(4);
            Notice.HorizontalAlignment = value ? HorizontalAlignment.Center : HorizontalAlignment.Left;
        }
    }

    /// <summary>The first three parts of a text that ">" divides.</summary>
    public static string AdoptStringForIos(string seedString) => string.Join(" > ", seedString.Split('>')[..3]);

    /// <summary>Moves the map there, unless the coordinates stand for no position.</summary>
    public void CenterOnCoordinates(GPSCoordinates coordinates)
    {
        if (!GeocoordinateHelperUtil.IsNullIsland(coordinates)) View.GoTo(coordinates);
    }

    /// <summary>Zooms so that the box just fits from north to south. The middle of the map stays.</summary>
    public void CenterOnBoundingBox(GPSCoordinates min, GPSCoordinates max)
    {
        if (GeocoordinateHelperUtil.IsNullIsland(min) || GeocoordinateHelperUtil.IsNullIsland(max)) return;
        View.ZoomForBoundingDistance(Math.Floor(GeocoordinateHaversine.Distance(min, new(max.Latitude, min.Longitude)) * 1000));
    }

    public void CenterOnFirstWaypoint()
    {
        if (Waypoints is [var first, ..]) CenterOnCoordinates(first.Position);
    }

    public async Task CenterOnUserLocation()
    {
        if (!UserPositionLocationService.LocationServicesEnabled())
        {
            await MachinePorts.Dialogs.Show(new Alert(LocalizeHelper.Get("support/bluetooth_android_permission_location"), LocalizeHelper.Get("dc_bt/location_service_disabled")));
        }
        else if (await _userLocation.GetUserLocation() is { } place)
        {
            CenterOnCoordinates(place);
        }
    }

    public void ToggleTerrainType()
        => LocationPreferences.SetTerrainPreference(MapTileSources.Current == MapTerrainType.Street ? MapTerrainType.Satellite : MapTerrainType.Street);

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        LocationPreferences.TerrainPreferenceChanged += ShowTiles;
        if (DiveSites is not null) DiveSites.DiveSitesUpdated += UpdateAllDiveSites;
        ShowTiles();
        UpdateAllDiveSites();
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        LocationPreferences.TerrainPreferenceChanged -= ShowTiles;
        if (DiveSites is not null) DiveSites.DiveSitesUpdated -= UpdateAllDiveSites;
    }

    private void ShowTiles()
    {
        var source = MapTileSources.GetCurrentTileResolver();
        Surface.Tiles.Source = source;
        Credit.Content = source.Credit;
        Credit.IsEnabled = source.CreditPage.Length > 0;
        CreditPlate.IsVisible = source.Credit.Length > 0;
    }

    private void UpdateAllDiveSites() => UpdateDiveSites(all: true);

    private async void UpdateDiveSites(bool all)
    {
        if (DiveSites is null) return;
        try
        {
            await (all ? _diveSites.UpdateDiveSites(DiveSites) : _diveSites.FollowMap(DiveSites));
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The map does not show the dive sites: {ex}", LogManager.LOGLEVEL.ERROR);
        }
    }
}
