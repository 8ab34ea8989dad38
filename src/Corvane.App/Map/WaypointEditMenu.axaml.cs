using Avalonia.Controls;
using Corvane.Dives;
using Corvane.LogBook.Map;

namespace Corvane.App.Map;

/// <summary>Edits the point where dives began or ended.</summary>
public sealed partial class WaypointEditMenu : UserControl, IMapEditMenu
{
    private EditedWaypoint _edited;

    /// <param name="sites">The dive sites around the point, of which the diver can choose one.</param>
    public WaypointEditMenu(MapWaypoint waypoint, IReadOnlyList<GeolocationSite> sites)
    {
        InitializeComponent();
        (Waypoint, _edited) = (waypoint, new(waypoint, sites));
        Display(_edited);
        DiveSites.SelectionChanged += (_, _) =>
        {
            if (DiveSites.SelectedIndex < 0) return;
            _edited.ChosenDiveSite = DiveSites.SelectedIndex;
            UpdateSaveButtonVisibility();
        };
        Position.Changed += UpdateSaveButtonVisibility;
        Save.Click += (_, _) => _ = SaveChanges();
        Delete.Click += (_, _) => DeletionAsked.Raise();
        EditDiveSite.Click += (_, _) => DiveSiteAsked.Raise(Waypoint.MapWaypointInfo.SiteInfo!);
        RecordedPosition.Click += (_, _) => RecordedAsked.Raise();
    }

    public event Action? DeletionAsked;

    /// <summary>The diver wants to edit the dive site of the point.</summary>
    public event Action<GeolocationSite>? DiveSiteAsked;

    /// <summary>The diver wants the point that the dive computers recorded.</summary>
    public event Action? RecordedAsked;

    /// <summary>Saves the point as the diver has edited it, and answers whether that succeeded.</summary>
    public required Func<MapWaypoint, Task<bool>> StorePoint { get; init; }

    /// <summary>Whether dive computers have recorded another point than the dives have now.</summary>
    public bool HasOtherRecorded { set => RecordedPosition.IsVisible = value; }

    /// <summary>The point as it is stored, without what the diver is typing.</summary>
    public MapWaypoint Waypoint { get; private set; }

    public Alert? FindQuestion()
        => _edited.HasUnsaved ? IMapEditMenu.AskToSave(Waypoint.MapWaypointInfo.CustomDisplayName, _edited.Position, "gps/save_point") : null;

    public Task<bool> SaveChanges() => StorePoint(_edited.Result);

    /// <summary>Shows a point as it is stored, and drops what the diver has typed.</summary>
    public void Display(MapWaypoint waypoint, IReadOnlyList<GeolocationSite> sites)
    {
        Waypoint = waypoint;
        Display(new(waypoint, sites));
    }

    /// <summary>Shows what has changed in the stored point. What the diver has typed or chosen stays.</summary>
    public void Refresh(MapWaypoint stored, IReadOnlyList<GeolocationSite> sites)
    {
        Waypoint = stored;
        Display(_edited.Follow(stored, sites));
    }

    private void Display(EditedWaypoint edited)
    {
        _edited = edited;
        DiveSiteContainer.IsVisible = edited.HasDiveSites;
        EditDiveSite.IsVisible = edited.HasDiveSites && Waypoint.MapWaypointInfo.SiteInfo is not null;
        DiveSites.ItemsSource = edited.DiveSites.Select(site => site is null ? "" : GeolocationSiteUtil.GetNameOrPosition(site)).ToList();
        DiveSites.SelectedIndex = edited.ChosenDiveSite;
        Position.Show(edited.Position);
        UpdateSaveButtonVisibility();
    }

    private void UpdateSaveButtonVisibility() => Save.IsVisible = Save.IsEnabled = _edited.HasDataToUpdate;
}
