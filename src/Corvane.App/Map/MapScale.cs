/*
 * Writes a distance in kilometres above a thin line, both taken from one MapScaleLine so that they
 * match; nothing here listens to the map, so Show must run again when the view changes.
 */
using System.Globalization;
using Avalonia.Controls;
using Avalonia.Layout;
using Avalonia.Media;
using Corvane.LogBook.Map;

namespace Corvane.App.Map;

/// <summary>The scale of the map: a line, and the round distance that it stands for.</summary>
public sealed class MapScale : StackPanel
{
    private const double LongestLine = 100;

    private readonly TextBlock _scaleText = new() { Classes = { "small" } };
    private readonly Border _line = new() { Height = 2, HorizontalAlignment = HorizontalAlignment.Left };

    public MapScale()
    {
        // Bound rather than copied, so the line follows the colour of the text when that changes.
        _line[!Border.BackgroundProperty] = _scaleText[!TextBlock.ForegroundProperty];
        Children.AddRange([_scaleText, _line]);
    }

    public void Show(CVMapController map)
    {
        var line = MapScaleLine.Of(map, LongestLine);
        _scaleText.Text = string.Format(CultureInfo.CurrentCulture, "{0} km", line.Kilometres);
        _line.Width = line.Width;
    }
}
