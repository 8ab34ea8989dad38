using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;
using Corvane.App.Widgets;
using Corvane.Dives;
using Corvane.LogBook.Details;
using Corvane.LogBook.DiveSites;
using Corvane.LogBook.Map;

namespace Corvane.App.Map;

/// <summary>The large map, on which the diver sees and changes where the dives shown began and ended, and all dive sites.</summary>
public sealed partial class DiveLogLocationPanelController : UserControl
{
    private readonly LocationServices _services;
    private readonly MapClickController _taps = new();
    private DiveLogWaypointContainer? _diveLogWaypoints;
    private TopLevel? _window;

    /// <summary>Which menus were open when the press began. The tap that follows means something else then.</summary>
    private (bool Small, bool Search) _had;

    /// <summary>The bare spot that the diver has tapped, marked with a pin while its menu is open.</summary>
    private GPSCoordinates? _chosenPlace;

    /// <summary>The middle of the map, when the press hit the cross-hair there: the tap then counts for exactly that point.</summary>
    private MapSpot? _aimed;

    /// <summary>What the diver is changing in the edit menu. Leaving the menu asks whether to save it.</summary>
    private MenuEdit? _edit;

    public DiveLogLocationPanelController(LocationServices services)
    {
        InitializeComponent();
        _services = services;
        Map.DiveSites = services.DiveSites;
        Map.SpotTapped += spot => Tap(_aimed ?? spot);
        Map.Dragged += () =>
        {
            _taps.Drag();
            CloseSmallMenu();
        };
        Search.Init(services.Search, SearchOptionSelected);
        Search.TileCacheReset += Map.Surface.Tiles.DebugResetTileCache;
        Back.Click += (_, _) => BackAsked.Raise();
        AddHandler(KeyDownEvent, AimWithKeys, RoutingStrategies.Tunnel);
        // The wheel zooms around the pointer, so the cross-hair no longer shows the place it was on.
        AddHandler(PointerWheelChangedEvent, (_, _) => Crosshair.IsVisible = false, RoutingStrategies.Tunnel);
        EditMenu.PropertyChanged += (_, e) =>
        {
            if (e.Property != CVUI_MenuOverlay.IsOpenProperty) return;
            Map.IsMovable = SearchRow.IsVisible = !EditMenu.IsOpen;
            // An unmovable map can't be focused, but this one must get the keyboard back when the menu closes.
            Map.Surface.Focusable = true;
            if (!EditMenu.IsOpen) _ = _edit?.Leave();
        };
    }

    /// <summary>The diver wants to leave the map.</summary>
    public event Action? BackAsked;


    private MapSpot Middle
    {
        get
        {
            var middle = new Rect(Map.Bounds.Size).Center;
            return new(middle, Map.View.Location, Map.Surface.Markers.Find((middle.X, middle.Y)));
        }
    }

    /// <summary>Shows the points of these dives in place of the former ones.</summary>
    public void DisplayWaypoints(DiveLogWaypointContainer waypoints)
    {
        (_diveLogWaypoints, _chosenPlace) = (waypoints, null);
        Search.ClearCurrentSearch();
        CloseAllMenus();
        RefreshDisplayedWaypoints();
        if (Map.Waypoints.Count > 0) Map.CenterOnFirstWaypoint();
        else CenterNearby(waypoints.DiveIds[0]);
    }

    /// <summary>Shows the points of the same dives anew, since they may have moved or got the name of a dive site.</summary>
    public void RefreshDisplayedWaypoints()
    {
        var waypoints = _diveLogWaypoints?.GetWaypoints() ?? [];
        Map.Waypoints = _chosenPlace is { } place ? [.. waypoints, new MapWaypoint(place)] : waypoints;
        NoPlace.IsVisible = waypoints.Count == 0;
        // A new dive site gets its name from a search that may end only now.
        if (EditMenu is { IsOpen: true, Content: DiveSiteEditMenu site }) site.Refresh();
        if (EditMenu is { IsOpen: true, Content: WaypointEditMenu menu } && Find(menu.Waypoint) is { } stored && stored != menu.Waypoint) _ = Refresh(menu, stored);
    }

    public async Task OpenWaypointEditMenu(MapWaypoint waypoint)
    {
        CloseAllMenus();
        var waypoints = _diveLogWaypoints;
        WaypointEditMenu menu = null!;
        menu = new WaypointEditMenu(waypoint, await GetDiveSitesAround(waypoint))
        {
            StorePoint = edited => SaveWaypoint(menu, edited, waypoints),
            HasOtherRecorded = HasOtherRecorded(waypoint),
        };
        menu.DeletionAsked += () => _ = DeleteWaypoint(menu, waypoints);
        menu.DiveSiteAsked += OpenDiveSiteEditMenu;
        menu.RecordedAsked += () => _ = UseRecorded(waypoint.MapWaypointInfo.MapWaypointType);
        OpenEditMenu(menu, waypoint.MapWaypointInfo.MapWaypointType, waypoint.MapWaypointInfo.CustomDisplayName);
    }

    public void CloseAllMenus()
    {
        EditMenu.IsOpen = false;
        CloseSmallMenu();
    }

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        // Tunnelling, to see which menus are open before the press closes them.
        _window = TopLevel.GetTopLevel(this);
        _window?.AddHandler(PointerPressedEvent, FollowPress, RoutingStrategies.Tunnel);
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        _window?.RemoveHandler(PointerPressedEvent, FollowPress);
        CloseSmallMenu();
    }

    protected override void OnKeyDown(KeyEventArgs e)
    {
        base.OnKeyDown(e);
        if (e is not { Key: Key.Escape, Handled: false }) return;
        e.Handled = true;
        if (SmallMenu.IsOpen) CloseSmallMenu();
        else BackAsked.Raise();
    }

    /// <summary>
    /// Centres the map on the dive closest in time, which was probably nearby. If no dive has a place, shows the whole world.
    /// </summary>
    private void CenterNearby(string diveId)
    {
        if (_services.Cache.GetDiveLog(diveId) is not { } dive) return;
        var nearby = _services.Cache.GetDiveLogList(other => DiveLogWaypointUtils.GetEntryWaypoint(other) is not null)
            .MinBy(other => (other.DiveLogDetails.DiveDate - dive.DiveLogDetails.DiveDate).Duration());
        if (nearby is null) Map.View.SetZoom(MapZoomHelper.MinZoom);
        else Map.CenterOnCoordinates(DiveLogWaypointUtils.GetEntryWaypoint(nearby)!.Position);
    }

    /// <summary>The arrow keys move the map below the cross-hair, and Enter taps there.</summary>
    private void AimWithKeys(object? sender, KeyEventArgs e)
    {
        if (e.Source != Map.Surface || EditMenu.IsOpen) return;
        if (e.Key is Key.Left or Key.Right or Key.Up or Key.Down) Crosshair.IsVisible = true;
        if (e.Key != Key.Enter) return;
        e.Handled = true;
        _had = default;
        Tap(Middle);
    }

    private void FollowPress(object? sender, PointerPressedEventArgs e)
    {
        _aimed = Crosshair.IsVisible && new Rect(Crosshair.Bounds.Size).Contains(e.GetPosition(Crosshair)) ? Middle : null;
        Crosshair.IsVisible = false;
        if (e.Source is not Visual pressed || SmallMenu.IsInsidePopup(pressed)) return;
        _had = (SmallMenu.IsOpen, Search.HasMenuOpen);
        CloseSmallMenu();
    }

    private void Tap(MapSpot spot)
    {
        if (_had.Search) return;
        switch (_taps.Tap(spot.Marker, _had.Small))
        {
            case MapTap.OpensMarkerMenu:
                ShowMarkerMenu(spot.Marker!);
                break;
            case MapTap.ZoomsToMarker:
                Map.View.SetZoom(MapZoomHelper.DiveSiteZoom);
                Map.CenterOnCoordinates(spot.Marker!.Position);
                break;
            case MapTap.OpensPlacementMenu when !GeocoordinateHelperUtil.IsNullIsland(spot.Place):
                ShowPlacementMenu(spot.Place);
                break;
        }
    }

    private void ShowMarkerMenu(MapWaypoint marker)
    {
        var menu = new MapWaypointMarkerMenu(marker, HasOtherRecorded(marker));
        menu.EditAsked += site =>
        {
            if (site is not null) OpenDiveSiteEditMenu(site);
            else _ = OpenWaypointEditMenu(marker);
        };
        menu.PlacementAsked += (place, type) => _ = CreateStandardWaypoint(new MapWaypoint(place, type == MapWaypointType.DiveEntry ? marker.LinkRefID! : ""), type);
        menu.RecordedAsked += () => _ = UseRecorded(marker.MapWaypointInfo.MapWaypointType);
        Map.Highlighted = marker;
        OpenSmallMenu(menu, marker.Position);
        if (marker.MapWaypointInfo.SiteInfo is { Name: { } name }) Search.PopulateSearchBarWithInfo(name);
    }

    private void ShowPlacementMenu(GPSCoordinates place)
    {
        var menu = new ClickMarkerPlacementMenu(_diveLogWaypoints?.HasOtherRecorded() == true);
        menu.Chosen += type => _ = type == MapWaypointType.DiveSite ? CreateDiveSite(place) : CreateStandardWaypoint(new MapWaypoint(place), type);
        menu.RecordedAsked += () => _ = UseRecorded();
        OpenSmallMenu(menu, place);
        ShowChosenPlace(place);
    }

    /// <summary>Opens the menu below the pin, or above it where there is no room.</summary>
    private void OpenSmallMenu(MenuCard menu, GPSCoordinates place)
    {
        if (Map.View.LocationToPosition(place.Latitude, place.Longitude) is not var (x, y)) return;
        SmallMenu.Child = menu;
        SmallMenu.PlacementRect = new Rect(x - PlacedMarker.Width / 2, y - PlacedMarker.Height, PlacedMarker.Width, PlacedMarker.Height);
        SmallMenu.IsOpen = true;
    }

    private void CloseSmallMenu()
    {
        if (!SmallMenu.IsOpen) return;
        var hadFocus = SmallMenu.Child?.IsKeyboardFocusWithin == true;
        SmallMenu.IsOpen = false;
        Map.Highlighted = null;
        if (hadFocus) Map.Surface.Focus();
        ShowChosenPlace(null);
    }

    private void ShowChosenPlace(GPSCoordinates? place)
    {
        if (_chosenPlace == place) return;
        _chosenPlace = place;
        RefreshDisplayedWaypoints();
    }

    /// <summary>Sets where the dives began or ended, and opens the point so that the diver can correct it.</summary>
    private async Task CreateStandardWaypoint(MapWaypoint place, MapWaypointType type)
    {
        CloseAllMenus();
        var (waypoints, created) = (_diveLogWaypoints, place with { MapWaypointInfo = new() { MapWaypointType = type } });
        if (waypoints is null || !await waypoints.SaveWaypoint(created)) return;
        MachinePorts.Usage.RegisterUserEvent(UserActions.UA_CreatedWaypoint);
        if (waypoints != _diveLogWaypoints) return;
        RefreshDisplayedWaypoints();
        if (Find(created) is { } stored) await OpenWaypointEditMenu(stored);
    }

    private async Task CreateDiveSite(GPSCoordinates place)
    {
        CloseAllMenus();
        if (await _services.Points.CreateDiveSite(place) is not { } site) return;
        MachinePorts.Usage.RegisterUserEvent(UserActions.UA_DiveSiteEdited);
        OpenDiveSiteEditMenu(site);
    }

    /// <summary>
    /// Takes the dives that the menu was opened for: when the diver is asked on leaving, the map may already show others.
    /// </summary>
    private async Task<bool> SaveWaypoint(WaypointEditMenu menu, MapWaypoint edited, DiveLogWaypointContainer? waypoints)
    {
        if (waypoints is null || !await waypoints.CorrectWaypoint(menu.Waypoint, edited)) return false;
        if (waypoints != _diveLogWaypoints) return true;
        RefreshDisplayedWaypoints();
        if (Find(edited) is { } stored) await Redisplay(menu, stored);
        return true;
    }

    private async Task DeleteWaypoint(WaypointEditMenu menu, DiveLogWaypointContainer? waypoints)
    {
        if (waypoints is null || !await waypoints.DeleteWaypoint(menu.Waypoint)) return;
        // Drops what the diver has typed, or they would be asked to save it.
        menu.Display(menu.Waypoint, []);
        CloseAllMenus();
        RefreshDisplayedWaypoints();
    }

    private async Task UseRecorded(MapWaypointType? type = null)
    {
        CloseAllMenus();
        if (_diveLogWaypoints is null) return;
        await _diveLogWaypoints.UseRecorded(type);
        RefreshDisplayedWaypoints();
        Map.CenterOnFirstWaypoint();
    }

    private void OpenDiveSiteEditMenu(GeolocationSite site)
    {
        var menu = new DiveSiteEditMenu(_services, site);
        menu.Deleted += CloseAllMenus;
        OpenEditMenu(menu, MapWaypointType.DiveSite, LocalizeHelper.Get("gps/dive_site"));
    }

    private void OpenEditMenu(IMapEditMenu menu, MapWaypointType type, string title)
    {
        CloseAllMenus();
        _edit = new MenuEdit(menu.FindQuestion, menu.SaveChanges, () => EditMenu.IsOpen = false);
        EditMenu.Header = new MapMarkerMenuRow { Type = type, Text = title };
        EditMenu.Content = menu;
        EditMenu.IsOpen = true;
    }

    private async Task Redisplay(WaypointEditMenu menu, MapWaypoint stored)
    {
        menu.Display(stored, await GetDiveSitesAround(stored));
        menu.HasOtherRecorded = HasOtherRecorded(stored);
    }

    private async Task Refresh(WaypointEditMenu menu, MapWaypoint stored)
    {
        var former = menu.Waypoint;
        var sites = await GetDiveSitesAround(stored);
        // The diver may have saved the point meanwhile.
        if (menu.Waypoint != former) return;
        menu.Refresh(stored, sites);
        menu.HasOtherRecorded = HasOtherRecorded(stored);
    }

    private bool HasOtherRecorded(MapWaypoint waypoint) => _diveLogWaypoints?.HasOtherRecorded(waypoint.MapWaypointInfo.MapWaypointType) == true;

    /// <summary>The point as it is now. One that has moved is found if there is no other of its kind.</summary>
    private MapWaypoint? Find(MapWaypoint waypoint)
    {
        var alike = Map.Waypoints.Where(shown => shown.MapWaypointInfo.MapWaypointType == waypoint.MapWaypointInfo.MapWaypointType).ToList();
        return alike.Find(shown => shown.Position == waypoint.Position) ?? (alike is [var only] ? only : null);
    }

    private Task<IReadOnlyList<GeolocationSite>> GetDiveSitesAround(MapWaypoint waypoint)
        => _services.DiveSites.GetLocationsForCoordinates(waypoint.Position, LocalizeHelper.CurrentCulture.TwoLetterISOLanguageName);

    private void SearchOptionSelected(GeolocationSite site)
    {
        Map.CenterOnCoordinates(site.Position);
        if (site.BoundingBox is { } box) Map.CenterOnBoundingBox(new(box.MinLat, box.MinLon), new(box.MaxLat, box.MaxLon));
        else Map.View.SetZoom(MapZoomHelper.DiveSiteZoom);
        // The cross-hair shows a place that has no marker.
        Crosshair.IsVisible = !site.IsDiveSite;
    }
}
