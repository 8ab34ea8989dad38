using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.Dives;

namespace Corvane.App.Map;

/// <summary>What the diver can place at a bare spot of the map.</summary>
public sealed partial class ClickMarkerPlacementMenu : MenuCard
{
    /// <param name="hasOtherRecorded">Whether dive computers have recorded other points than the dives have now.</param>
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

    /// <summary>The diver wants what the dive computers recorded.</summary>
    public event Action? RecordedAsked;
}
