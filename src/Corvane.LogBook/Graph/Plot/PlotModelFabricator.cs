/*
 * Builds the bare OxyPlot model a graph starts from, with no axes or series yet; since the default
 * colours all equal the text colour, a series without its own colour takes that one.
 */
using OxyPlot;

namespace Corvane.LogBook.Graph;

internal static class PlotModelFabricator
{
    /// <summary>An empty graph in the given style.</summary>
    public static PlotModel InitializeNewPlotModel(GraphStyleModel style) => new()
    {
        IsLegendVisible = false,
        DefaultColors = [style.TextColour, style.TextColour, style.TextColour, style.TextColour, style.TextColour],
        TextColor = style.TextColour,
        DefaultFont = "Inter",
        DefaultFontSize = style.DefaultFontSize,
        Background = style.BackgroundPlotColor,
        PlotMargins = style.PlotMargins,
        PlotAreaBorderThickness = new OxyThickness(0),
    };
}
