using OxyPlot;
using OxyPlot.Series;

namespace Corvane.LogBook.Graph;

/// <summary>Makes the series under the pointer stand out and shows its axis, which then stays until another is hovered.</summary>
public static class PlotSeriesHoverHighlightController
{
    private const double Reach = 10;

    /// <summary>Draws the plot again only when another series is highlighted than before.</summary>
    public static void OnMouseMove(ScreenPoint position, PlotModel plotModel)
    {
        var hovered = plotModel.GetSeriesFromPoint(position, Reach);
        var changed = false;
        foreach (var series in plotModel.Series) changed |= Highlight(series, series == hovered);
        if (!changed) return;
        if (hovered is not null) UpdateHoverAxis(plotModel, hovered);
        plotModel.InvalidatePlot(false);
    }

    private static bool Highlight(Series series, bool isHovered)
    {
        switch (series)
        {
            case LineSeries line:
                var thickness = isHovered ? PlotGraphConstants.GetGraphHoverThickness() : PlotGraphConstants.DEFAULT_LINE_THICKNESS;
                if (line.StrokeThickness == thickness) return false;
                line.StrokeThickness = thickness;
                return true;
            case LinearColourBarSeries bars when isHovered != bars.GetIntensity > 0:
                if (isHovered) bars.AddIntensity(PlotGraphConstants.LinearBarSeriesHoverIntensity);
                else bars.ResetColour();
                return true;
            default:
                return false;
        }
    }

    private static void UpdateHoverAxis(PlotModel plotModel, Series series)
    {
        var depthKey = DiveGraphPlotAxisUtils.GetAxisKey(GraphSeriesType.Depth);
        // Depth and decompression share the axis that is always shown.
        if (series.Tag is GraphSeriesType.Depth or GraphSeriesType.Deco) return;
        foreach (var axis in plotModel.Axes)
        {
            if (axis.Key is PlotGraphConstants.XAxisKeyTime || axis.Key == depthKey) continue;
            axis.IsAxisVisible = axis.Key == series.TrackerKey;
            if (axis.IsAxisVisible) axis.Title = series.Title;
        }
    }
}
