using OxyPlot;
using OxyPlot.Series;

namespace Corvane.LogBook.Graph;

/// <summary>Follows the pointer for as long as it is on the graph, and tells which moment of which dive is below it.</summary>
public sealed class PerpetualTrackerManipulator(IPlotView plotView) : MouseManipulator(plotView)
{
    public override void Started(OxyMouseEventArgs e)
    {
        base.Started(e);
        Delta(e);
    }

    public override void Delta(OxyMouseEventArgs e)
    {
        e.Handled = true;
        Read(PlotView, e.Position);
    }

    public override void Completed(OxyMouseEventArgs e)
    {
        base.Completed(e);
        e.Handled = true;
        PlotView.HideTracker();
    }

    /// <summary>Shows what there is to read at the point.</summary>
    public static void Read(IPlotView plotView, ScreenPoint point)
    {
        if (plotView.ActualModel is not { } model || !model.PlotArea.Contains(point)) return;
        if (GetResultFromDepthSeriesInRange(model, point) is { } hit) plotView.ShowTracker(hit);
        else plotView.HideTracker();
    }

    public static TrackerHitResult? GetResultAtTime(PlotModel plotModel, double seconds)
        => PlotSeriesAxisTime.GetExistingTimeAxis(plotModel) is { } timeAxis
            ? GetResultFromDepthSeriesInRange(plotModel, new(timeAxis.Transform(seconds), plotModel.PlotArea.Center.Y))
            : null;

    /// <summary>
    /// The point of a profile right above or below <paramref name="point"/>. If several dives are under way at that time, the first
    /// counts.
    /// </summary>
    public static TrackerHitResult? GetResultFromDepthSeriesInRange(PlotModel plotModel, ScreenPoint point)
    {
        foreach (var series in plotModel.Series)
        {
            if (series is not LineSeries { Tag: GraphSeriesType.Depth, XAxis: { } timeAxis, Points: [var first, .., var last] points } profile) continue;
            var time = timeAxis.InverseTransform(point.X);
            if (time < first.X || time > last.X) continue;

            var (index, moment) = points.PlaceAt(time);
            return new() { PlotModel = plotModel, Series = series, DataPoint = moment, Position = point, Index = index };
        }

        return null;
    }
}
