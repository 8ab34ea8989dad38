using Avalonia.Controls;
using Corvane.Dives;
using Corvane.LogBook.Map;

namespace Corvane.App.Map;

/// <summary>Edits the point where dives began or ended.</summary>
public sealed partial class WaypointEditMenu : UserControl
{
    private EditedWaypoint _edited;

    /// <param name="sites">Those around the point.</param>
    public WaypointEditMenu(MapWaypoint waypoint, IReadOnlyList<GeolocationSite> sites)
    {
        InitializeComponent();
        (Waypoint, _edited) = (waypoint, new(waypoint, sites));
        Display(waypoint, sites);
        DiveSites.SelectionChanged += (_, _) =>
        {
            if (DiveSites.SelectedIndex < 0) return;
            _edited.ChosenDiveSite = DiveSites.SelectedIndex;
            UpdateSaveButtonVisibility();
        };
        Position.Changed += UpdateSaveButtonVisibility;
        Save.Click += (_, _) => SaveAsked.Raise(_edited.Result);
        Delete.Click += (_, _) => DeletionAsked.Raise();
    }

    /// <summary>The point shall be as the diver has it here.</summary>
    public event Action<MapWaypoint>? SaveAsked;

    public event Action? DeletionAsked;

    /// <summary>As it is stored.</summary>
    public MapWaypoint Waypoint { get; private set; }

    /// <summary>The diver has typed or chosen something that is not saved.</summary>
    public bool HasChanged => _edited.HasChanged;

    /// <summary>For a diver who leaves with something typed that is not saved.</summary>
    public async Task OfferToSave()
    {
        if (!_edited.HasDataToUpdate) return;
        var question = new Alert(
            LocalizeHelper.Format("gps/f_save_changed_0", DisplayText.Escape(Waypoint.MapWaypointInfo.CustomDisplayName)), "gps/save_point", AlertIcon.Info, "file/save", "gps/do_not_save");
        if (await MachinePorts.Dialogs.Show(question) == AlertAnswer.Affirmed) SaveAsked.Raise(_edited.Result);
    }

    public void Display(MapWaypoint waypoint, IReadOnlyList<GeolocationSite> sites)
    {
        (Waypoint, _edited) = (waypoint, new(waypoint, sites));
        var edited = _edited;
        DiveSiteContainer.IsVisible = edited.HasDiveSites;
        DiveSites.ItemsSource = edited.DiveSites.Select(site => site is null ? "" : GeolocationSiteUtil.GetNameOrPosition(site)).ToList();
        DiveSites.SelectedIndex = edited.ChosenDiveSite;
        Position.Show(edited.Position);
        UpdateSaveButtonVisibility();
    }

    private void UpdateSaveButtonVisibility() => Save.IsVisible = Save.IsEnabled = _edited.HasDataToUpdate;
}
