using Avalonia.Controls;
using Avalonia.Media;
using Avalonia.Media.Immutable;
using Corvane.Dives;
using Material.Icons;
using Material.Icons.Avalonia;

namespace Corvane.App.Map;

/// <summary>A row with the name of a marker on the map and an icon in the colour of its pin.</summary>
public sealed class MapMarkerMenuRow : DockPanel
{
    private readonly MaterialIcon _waypointImage = new() { IconSize = 16 };
    private readonly TextBlock _waypointName = new() { TextTrimming = TextTrimming.CharacterEllipsis };

    public MapMarkerMenuRow()
    {
        HorizontalSpacing = 8;
        Children.AddRange([_waypointImage, _waypointName]);
    }

    /// <summary>Plain text, which needs no escaping.</summary>
    public string? Text
    {
        get => _waypointName.Text;
        set => _waypointName.Text = value;
    }

    public MapWaypointType Type
    {
        get;
        set
        {
            field = value;
            var colour = WaypointSpriteUtil.GetColourForWaypoint(value);
            _waypointImage.Kind = value == MapWaypointType.DiveSite ? MaterialIconKind.Flag : MaterialIconKind.MapMarker;
            _waypointImage.Foreground = new ImmutableSolidColorBrush(Color.FromRgb(colour.Red, colour.Green, colour.Blue));
        }
    }
}
