using Avalonia.Controls;
using Avalonia.Layout;
using Corvane.App.Widgets;
using Corvane.LogBook.Graph;

namespace Corvane.App.Graph;

/// <summary>The menu for how several dives are compared, what a finger does on the graph, and which milestones are marked.</summary>
public sealed class DiveGraphAnalysisMenu : StackPanel
{
    private readonly CVUI_ToggleColumn _displayTypes = new() { IsChoice = true };
    private readonly CVUI_ToggleColumn _interactionTypes = new() { IsChoice = true, IsVisible = false };
    private readonly CVUI_ToggleColumn _milestones = new();

    private readonly (string Label, Func<bool> Get, Action<bool> Set, bool IsOfPressure)[] _milestoneToggles =
    [
        ("dive_details/max_depth", GraphPreferences.GetMaxDepthMilestonePreference, GraphPreferences.SetMaxDepthMilestonePreference, false),
        ("graph/graph_pressure_twothirds", GraphPreferences.GetTwoThirdsPressureMilestonePreference, GraphPreferences.SetTwoThirdsPressureMilestonePreference, true),
        ("graph/graph_pressure_onehalf", GraphPreferences.GetHalfPressureMilestonePreference, GraphPreferences.SetHalfPressureMilestonePreference, true),
        ("graph/graph_pressure_onethird", GraphPreferences.GetOneThirdPressureMilestonePreference, GraphPreferences.SetOneThirdPressureMilestonePreference, true),
    ];

    public DiveGraphAnalysisMenu()
    {
        (Orientation, Spacing) = (Orientation.Horizontal, 24);
        _displayTypes.SetToggles("graph/graph_comparison", ["graph/graph_displaytype_standard", "graph/graph_displaytype_sequential", "graph/graph_displaytype_range"]);
        _interactionTypes.SetToggles("graph/graph_interaction", ["graph/graph_panel_hover", "graph/graph_drag"]);
        _milestones.SetToggles("graph/graph_milestones", [.. _milestoneToggles.Select(toggle => toggle.Label)]);
        _displayTypes.Toggled += (index, _) => DisplayTypeChosen.Raise((GraphDisplayType)index);
        _interactionTypes.Toggled += (index, _) => InteractionTypeChosen.Raise((GraphInteractionType)index);
        _milestones.Toggled += (index, isOn) => _milestoneToggles[index].Set(isOn);
        Children.AddRange([_displayTypes, _interactionTypes, _milestones]);
    }

    public event Action<GraphDisplayType>? DisplayTypeChosen;

    public event Action<GraphInteractionType>? InteractionTypeChosen;

    /// <summary>Whether the diver uses fingers, and so has to choose what they do. A mouse can do everything without a choice.</summary>
    public bool HasFingers
    {
        get => _interactionTypes.IsVisible;
        set => _interactionTypes.IsVisible = value;
    }

    public void Update(GraphDisplayType displayType, GraphInteractionType interactionType, bool hasPressure)
    {
        _displayTypes.ForceToggleIndexToState((int)displayType, toOn: true);
        _interactionTypes.ForceToggleIndexToState((int)interactionType, toOn: true);
        for (var i = 0; i < _milestoneToggles.Length; i++)
        {
            _milestones.ForceToggleIndexToState(i, _milestoneToggles[i].Get());
            _milestones.ForceToggleIndexInteractability(i, hasPressure || !_milestoneToggles[i].IsOfPressure);
        }
    }
}
