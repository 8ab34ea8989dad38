using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.Dives;

namespace Corvane.App.Map;

/// <summary>What a marker on the map stands for, and what can be done with it.</summary>
public sealed partial class MapWaypointMarkerMenu : MenuCard
{
    /// <summary>
    /// Where an entry or exit set from a dive site is placed: a little beside the site, so that all three pins can be tapped.
    /// </summary>
    private const int MetresBeside = 25;
    private const int MetresBelow = -10;

    /// <param name="hasOtherRecorded">Whether dive computers have recorded other points than the dives have now.</param>
    public MapWaypointMarkerMenu(MapWaypoint waypoint, bool hasOtherRecorded)
    {
        InitializeComponent();
        var (type, site) = (waypoint.MapWaypointInfo.MapWaypointType, waypoint.MapWaypointInfo.SiteInfo);
        var isDiveSite = type == MapWaypointType.DiveSite;
        LocationRow.IsVisible = !isDiveSite;
        LocationRow.Text = waypoint.MapWaypointInfo.CustomDisplayName;
        LocationRow.Type = type;
        DiveSiteRow.IsVisible = site is not null;
        DiveSiteRow.Text = site is null ? "" : GeolocationSiteUtil.GetNameOrPosition(site);
        DiveSiteRow.Type = MapWaypointType.DiveSite;
        InfoRowLocation.Text = DivePlace.Join(site?.Location, site?.Country);
        InfoRowLocation.IsVisible = InfoRowLocation.Text.Length > 0;
        InfoRowCoordinates.Text = GeocoordinateHelperUtil.ConvertCoordinatesToString(waypoint.Position);

        More[!ContentControl.ContentProperty] = Term.Binding(site is { IsReadOnly: true } && isDiveSite ? "settings/more" : "common/edit");
        More.Click += (_, _) => EditAsked.Raise(isDiveSite ? site : null);
        // The pin of a dive that began right at its site covers that of the site.
        EditDiveSite.IsVisible = !isDiveSite && site is not null;
        EditDiveSite.Click += (_, _) => EditAsked.Raise(site);
        RecordedPosition.IsVisible = hasOtherRecorded && !isDiveSite;
        RecordedPosition.Click += (_, _) => RecordedAsked.Raise();
        PlaceEntry.IsVisible = PlaceExit.IsVisible = isDiveSite;
        PlaceEntry.Click += (_, _) => PlaceMarker(MapWaypointType.DiveEntry, -MetresBeside);
        PlaceExit.Click += (_, _) => PlaceMarker(MapWaypointType.DiveExit, MetresBeside);

        void PlaceMarker(MapWaypointType placed, int metresRight)
            => PlacementAsked.Raise(GeocoordinateHelperUtil.ShiftCoordinates(waypoint.Position, metresRight, MetresBelow), placed);
    }

    /// <summary>The diver wants to edit this dive site or, if there is none, the point of the dive.</summary>
    public event Action<GeolocationSite?>? EditAsked;

    /// <summary>The diver wants what the dive computers recorded.</summary>
    public event Action? RecordedAsked;

    /// <summary>The diver wants the dives to begin or end at this dive site.</summary>
    public event Action<GPSCoordinates, MapWaypointType>? PlacementAsked;
}
