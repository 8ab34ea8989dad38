using Avalonia.Controls;
using Avalonia.Layout;
using Corvane.App.Widgets;
using Corvane.LogBook.Graph;

namespace Corvane.App.Graph;

/// <summary>Where the zoom buttons and the info panel stand, and what the panel lists.</summary>
public sealed class DiveGraphDisplayMenu : StackPanel
{
    private readonly (CVUI_ToggleColumn Column, Func<int> Get)[] _choices;

    public DiveGraphDisplayMenu()
    {
        (Orientation, Spacing) = (Orientation.Horizontal, 24);
        _choices =
        [
            AddChoice(
                "graph/graph_controls_position",
                ["common/none", "graph/graph_left", "graph/graph_right"],
                GraphPreferences.GetPlotPanelPositionPreference,
                GraphPreferences.SetPlotPanelPositionPreference),
            AddChoice(
                "graph/graph_panel_position",
                ["graph/graph_free", "graph/graph_left", "graph/graph_right"],
                GraphPreferences.GetInfoPanelPositionPreference,
                GraphPreferences.SetInfoPanelPositionPreference),
            AddChoice(
                "graph/graph_panel_info_panel",
                ["graph/graph_panel_all_info", "graph/graph_panel_hover", "common/graph_panel_none"],
                GraphPreferences.GetInfoPanelTextPreference,
                GraphPreferences.SetInfoPanelTextPreference),
        ];
    }

    public void Update()
    {
        foreach (var (column, get) in _choices) column.ForceToggleIndexToState(get(), toOn: true);
    }

    private (CVUI_ToggleColumn, Func<int>) AddChoice(string header, IReadOnlyList<string> labels, Func<int> get, Action<int> set)
    {
        var column = new CVUI_ToggleColumn { IsChoice = true };
        column.SetToggles(header, labels);
        column.Toggled += (index, _) => set(index);
        Children.Add(column);
        return (column, get);
    }
}
