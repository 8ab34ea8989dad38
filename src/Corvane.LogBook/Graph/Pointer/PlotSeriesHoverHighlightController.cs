using OxyPlot;
using OxyPlot.Series;

namespace Corvane.LogBook.Graph;

/// <summary>Makes what is under the pointer stand out, and shows the axis of a series, which then stays until another is hovered.</summary>
public static class PlotSeriesHoverHighlightController
{
    private const double Reach = 10;

    /// <summary>Draws the plot again only when something else is highlighted than before.</summary>
    public static void OnMouseMove(ScreenPoint position, PlotModel plotModel)
    {
        var hovered = GetSeriesAt(position, plotModel);
        var hasSeveralDives = LineStrength.HasSeveralDives(plotModel);
        var changed = false;
        foreach (var series in plotModel.Series) changed |= Highlight(series, series == hovered, hasSeveralDives);
        foreach (var moment in plotModel.Annotations.OfType<MomentAnnotation>())
        {
            var isHovered = moment.XAxis is { } time && Math.Abs(time.Transform(moment.X) - position.X) < Reach;
            changed |= (hasSeveralDives || moment.IsCrowdedOut) && moment.IsHovered != isHovered;
            moment.IsHovered = isHovered;
        }

        if (!changed) return;
        if (hovered is not null) UpdateHoverAxis(plotModel, hovered);
        plotModel.InvalidatePlot(false);
    }

    /// <summary>The nearest line within reach, else the bars under the pointer.</summary>
    private static Series? GetSeriesAt(ScreenPoint position, PlotModel plotModel)
    {
        var (nearest, shortest) = ((Series?)null, Reach);
        foreach (var series in plotModel.Series)
        {
            if (series is LineSeries { IsVisible: true } line && DistanceTo(line, position) is var distance && distance < shortest)
                (nearest, shortest) = (series, distance);
        }

        return nearest ?? plotModel.Series.FirstOrDefault(series => series is LinearColourBarSeries { IsVisible: true } && series.GetNearestPoint(position, false) is not null);
    }

    /// <summary>Looks only at the part of the line within reach: pointers move often, and dives can be long.</summary>
    private static double DistanceTo(LineSeries line, ScreenPoint position)
    {
        if (line.XAxis is null || line.Points.Count == 0) return double.PositiveInfinity;
        var first = Math.Max(line.Points.NearestTo(line.XAxis.InverseTransform(position.X - Reach)) - 1, 0);
        var last = Math.Min(line.Points.NearestTo(line.XAxis.InverseTransform(position.X + Reach)) + 1, line.Points.Count - 1);
        var from = line.Transform(line.Points[first]);
        var shortest = from.DistanceTo(position);
        for (var i = first + 1; i <= last; i++)
        {
            var to = line.Transform(line.Points[i]);
            shortest = Math.Min(shortest, ScreenPointHelper.FindPointOnLine(position, from, to).DistanceTo(position));
            from = to;
        }

        return shortest;
    }

    private static bool Highlight(Series series, bool isHovered, bool hasSeveralDives)
    {
        switch (series)
        {
            case LineSeries line:
                return LineStrength.Set(line, isHovered, hasSeveralDives);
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
        // Depth and decompression share the axis that is always shown.
        if (series.Tag is GraphSeriesType.Depth or GraphSeriesType.Deco) return;
        var depthKey = DiveGraphPlotAxisUtils.GetAxisKey(GraphSeriesType.Depth);
        foreach (var axis in plotModel.Axes)
        {
            if (axis.Key == PlotGraphConstants.XAxisKeyTime || axis.Key == depthKey) continue;
            axis.IsAxisVisible = axis.Key == series.TrackerKey;
            if (axis.IsAxisVisible) axis.Title = series.Title;
        }
    }
}
