using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.Dives;

namespace Corvane.App.Map;

/// <summary>What the diver can place at a bare spot of the map.</summary>
public sealed partial class ClickMarkerPlacementMenu : MenuCard
{
    public ClickMarkerPlacementMenu()
    {
        InitializeComponent();
        AddHandler(Button.ClickEvent, (_, e) =>
        {
            if (e.Source is Button { Tag: MapWaypointType type }) Chosen.Raise(type);
        });
    }

    public event Action<MapWaypointType>? Chosen;
}
