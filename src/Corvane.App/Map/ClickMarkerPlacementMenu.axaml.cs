using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.Dives;

namespace Corvane.App.Map;

/// <summary>What the diver can place at a bare spot of the map.</summary>
public sealed partial class ClickMarkerPlacementMenu : MenuCard
{
    /// <param name="hasOtherRecorded">Dive computers have recorded other entries.</param>
    public ClickMarkerPlacementMenu(bool hasOtherRecorded)
    {
        InitializeComponent();
        RecordedPosition.IsVisible = hasOtherRecorded;
        RecordedPosition.Click += (_, _) => RecordedAsked.Raise();
        AddHandler(Button.ClickEvent, (_, e) =>
        {
            if (e.Source is Button { Tag: MapWaypointType type }) Chosen.Raise(type);
        });
    }

    public event Action<MapWaypointType>? Chosen;

    /// <summary>The dives shall begin where their dive computers say.</summary>
    public event Action? RecordedAsked;
}
