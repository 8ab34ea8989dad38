using Avalonia;
using Avalonia.Automation;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.DiveDetails;
using Corvane.App.Widgets;
using Corvane.Dives;
using Corvane.LogBook.Details;
using Corvane.LogBook.DiveSites;

namespace Corvane.App.Map;

/// <summary>
/// Where the selected dives were: a small map, which opens the large one, beside it the dive site, and what the diver wrote about
/// the place.
/// </summary>
public sealed partial class DiveLogSummaryPanelLocation : UserControl, IDetailPart
{
    /// <summary>The height of what stands beside the small map.</summary>
    private const double LeastMapHeight = 88;

    /// <summary>
    /// The map's height as a share of the panel's width and height. The smaller result counts, so that the notes stay in view.
    /// </summary>
    private const double ShareOfWidth = 0.2;
    private const double ShareOfHeight = 0.27;

    private LocationServices? _services;
    private DiveLogWaypointContainer? _waypoints;
    private bool _isRefreshAsked;
    private ScrollViewer? _details;

    public DiveLogSummaryPanelLocation()
    {
        InitializeComponent();
        // The map's credit must be readable in the narrowest panel, too.
        (Map.CreditPlate.Margin, Map.CreditPlate.Padding) = (new Thickness(2), new Thickness(3, 1));
        MapImageButton.Click += (_, _) => DisplayFullscreenMap();
        SetPlace.Click += (_, _) => DisplayFullscreenMap();
        RecordedPosition.Click += (_, _) => _ = _waypoints?.UseRecorded();
        Edit.Click += (_, _) => EditWaypointInfo();
        LegacyLabel[!TextBlock.TextProperty] = LegacyLocationToggle[!AutomationProperties.NameProperty] = Term.Binding(
            () => $"{LocalizeHelper.Get("dive_details/location")} ({LocalizeHelper.Get("common/legacy")})");
        LegacyLocationContainer[!IsVisibleProperty] = LegacyLocationToggle[!ToggleButton.IsCheckedProperty];
    }

    /// <summary>Opens and closes the large map.</summary>
    public DesktopDynamicPanelLocationSwapper? Swapper
    {
        get;
        set
        {
            field = value;
            // The diver may have moved the points on the large map.
            field?.Closed += Map.CenterOnFirstWaypoint;
        }
    }

    void IDetailPart.Connect(DetailServices services)
    {
        _services = services.Location;
        Map.DiveSites = _services.DiveSites;
    }

    void IDetailPart.Show(IReadOnlyList<DiveLog> dives)
    {
        SetPlace.IsEnabled = RecordedPosition.IsEnabled = Edit.IsEnabled = DiveEdits.MayEdit(dives);
        if (dives.Count == 0)
        {
            _waypoints = null;
            Swapper?.Close();
        }
        else if (_waypoints?.DiveIds.SequenceEqual(dives.Select(DiveLogSerialNumberUtil.GetDiveID)) == true)
        {
            AskForRefresh();
        }
        else
        {
            _waypoints = _services!.Points.Show(dives);
            Map.Waypoints = [];
            RefreshDisplayedWaypoints();
            if (Swapper is { IsOpen: true, LocationPanel: { } panel }) panel.DisplayWaypoints(_waypoints);
            UpdateLegacyLocationBox(dives);
        }
    }

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        _details = this.FindAncestorOfType<ScrollViewer>();
        _details?.SizeChanged += UpdateMapImageDimensions;
        if (_services is null) return;
        _services.DiveSites.DiveSitesUpdated += AskForRefresh;
        AskForRefresh();
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        _details?.SizeChanged -= UpdateMapImageDimensions;
        if (_services is not null) _services.DiveSites.DiveSitesUpdated -= AskForRefresh;
    }

    /// <summary>
    /// Refreshes when the application is idle, once for many requests: thousands of dives may find their dive sites one after the
    /// other.
    /// </summary>
    private void AskForRefresh()
    {
        if (_isRefreshAsked) return;
        _isRefreshAsked = true;
        Dispatcher.UIThread.Post(RefreshDisplayedWaypoints, DispatcherPriority.Background);
    }

    /// <summary>Shows the points of the dives and the dive site that they share. The map moves only if it had no point before.</summary>
    private void RefreshDisplayedWaypoints()
    {
        _isRefreshAsked = false;
        if (_waypoints is null) return;
        var hadPoint = Map.Waypoints.Count > 0;
        Map.Waypoints = _waypoints.GetWaypoints();
        if (!hadPoint) Map.CenterOnFirstWaypoint();
        MapImageButton.IsVisible = Map.Waypoints.Count > 0;
        NoPlace.IsVisible = !MapImageButton.IsVisible;
        RecordedPosition.IsVisible = NoPlace.IsVisible && _waypoints.HasOtherRecorded();
        var sites = Map.Waypoints.Where(IsEntry).Select(point => point.MapWaypointInfo.SiteInfo).ToList();
        // Without an entry a dive has no dive site.
        if (sites.Count < _waypoints.DiveIds.Count) sites.Add(null);
        var areDifferent = sites.DistinctBy(site => site?.UniqueId).Skip(1).Any();
        WaypointInfo.Text = areDifferent ? LocalizeHelper.Get("gps/different_sites") : Describe(sites[0]);
        WaypointInfo.Classes.Set("quiet", areDifferent || sites[0] is null);
        if (Swapper is { IsOpen: true, LocationPanel: { } panel }) panel.RefreshDisplayedWaypoints();
    }

    private void UpdateMapImageDimensions(object? sender, SizeChangedEventArgs e)
        => MapFrame.Height = Math.Max(LeastMapHeight, Math.Min(e.NewSize.Width * ShareOfWidth, e.NewSize.Height * ShareOfHeight));

    private static string Describe(GeolocationSite? site) => site is null ? LocalizeHelper.Get("gps/no_dive_site")
        : string.IsNullOrEmpty(site.Name) ? GeolocationSiteUtil.GetNameOrPosition(site) : GeolocationSiteUtil.GetAssembledNameAndLoc(site);

    private static bool IsEntry(MapWaypoint point) => point.MapWaypointInfo.MapWaypointType == MapWaypointType.DiveEntry;

    private DiveLogLocationPanelController? DisplayFullscreenMap()
    {
        if (_waypoints is null || Swapper?.SwapToLocationPanel() is not { } panel) return null;
        panel.Map.View.ResetZoom();
        panel.DisplayWaypoints(_waypoints);
        return panel;
    }

    private void EditWaypointInfo()
    {
        var panel = DisplayFullscreenMap();
        if (Map.Waypoints.FirstOrDefault(IsEntry) is { } entry) _ = panel?.OpenWaypointEditMenu(entry);
    }

    /// <summary>Opens the older text fields for the place if they have text, or if the dives have no point on the map.</summary>
    private void UpdateLegacyLocationBox(IReadOnlyList<DiveLog> dives) => LegacyLocationToggle.IsChecked = Map.Waypoints.Count == 0
        || dives.Any(dive => !string.IsNullOrEmpty(dive.DiveLogDetails.Location.Value) || !string.IsNullOrEmpty(dive.DiveLogDetails.Site.Value));
}
