/*
 * Lines up three choice columns and one column with two switches, all of them views on
 * GraphPreferences. What the diver changes goes straight to the matching setter. The other
 * direction isn't automatic: the controls follow the preferences only when Update is called, so it
 * has to run before the menu is relied on.
 */
using Avalonia.Controls;
using Avalonia.Layout;
using Corvane.App.DiverSettings;
using Corvane.App.Widgets;
using Corvane.LogBook.Graph;

namespace Corvane.App.Graph;

/// <summary>The menu for the place of the zoom buttons and the info panel, the contents of that panel, and the look of the plot.</summary>
public sealed class DiveGraphDisplayMenu : StackPanel
{
    /// <summary>
    /// The setters and getters deal in numbers. GraphInfoLayer takes 0 of the info panel position
    /// for free placement and anything above for a corner, which fits "free" as the first term.
    /// </summary>
    private readonly SettingToggles[] _choices =
    [
        Choice(
            "graph/graph_controls_position",
            ["common/none", "graph/graph_left", "graph/graph_right"],
            GraphPreferences.SetPlotPanelPositionPreference,
            GraphPreferences.GetPlotPanelPositionPreference),
        Choice(
            "graph/graph_panel_position",
            ["graph/graph_free", "graph/graph_left", "graph/graph_right"],
            GraphPreferences.SetInfoPanelPositionPreference,
            GraphPreferences.GetInfoPanelPositionPreference),
        Choice(
            "graph/graph_panel_info_panel",
            ["graph/graph_panel_all_info", "graph/graph_panel_hover", "common/graph_panel_none"],
            GraphPreferences.SetInfoPanelTextPreference,
            GraphPreferences.GetInfoPanelTextPreference),
    ];

    private readonly CVUI_ToggleColumn _plot = new();

    public DiveGraphDisplayMenu()
    {
        (Orientation, Spacing) = (Orientation.Horizontal, 24);
        _plot.SetToggles("graph/graph_plot", ["settings/graph_grid_style", "graph/graph_clamp_duration"]);
        // Index 0 is the grid and 1 the clamp, here, in the labels and in Update. Reordering one
        // of them alone would make a switch write the other preference.
        Action<bool>[] set = [GraphPreferences.SetGraphGridPreference, GraphPreferences.SetGraphClampPreference];
        _plot.Toggled += (index, isOn) => set[index](isOn);
        Children.AddRange([.. _choices, _plot]);
    }

    public void Update()
    {
        foreach (var choice in _choices) choice.Show();
        _plot.ForceToggleIndexToState(0, GraphPreferences.GetGraphGridPreference());
        _plot.ForceToggleIndexToState(1, GraphPreferences.GetGraphClampPreference());
    }

    private static SettingToggles Choice(string title, IReadOnlyList<string> choices, Action<int> set, Func<int> get)
        => new() { Setting = SettingInterfaceFactory.CreateDecorator(title, choices, set, get) };
}
