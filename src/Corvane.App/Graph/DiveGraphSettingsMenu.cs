/*
 * Two switches write the grid and the clamp to GraphPreferences as soon as they are toggled, and
 * Update reads both back. Labels, setters and the indices in Update must keep one order: 0 grid, 1
 * clamp.
 */
using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.LogBook.Graph;

namespace Corvane.App.Graph;

public sealed class DiveGraphSettingsMenu : StackPanel
{
    private readonly CVUI_ToggleColumn _toggles = new();

    public DiveGraphSettingsMenu()
    {
        _toggles.SetToggles("menu/settings", ["settings/graph_grid_style", "graph/graph_clamp_duration"]);
        Action<bool>[] settings = [GraphPreferences.SetGraphGridPreference, GraphPreferences.SetGraphClampPreference];
        _toggles.Toggled += (index, isOn) => settings[index](isOn);
        Children.Add(_toggles);
    }

    public void Update()
    {
        _toggles.ForceToggleIndexToState(0, GraphPreferences.GetGraphGridPreference());
        _toggles.ForceToggleIndexToState(1, GraphPreferences.GetGraphClampPreference());
    }
}
