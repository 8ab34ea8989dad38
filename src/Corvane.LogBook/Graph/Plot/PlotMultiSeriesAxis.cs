/*
 * Splits one data object into a line per subtype, pairing subtypes and point lists by position,
 * while a single axis spans them all.
 */
using OxyPlot;
using OxyPlot.Series;
using static Corvane.LogBook.Graph.DiveGraphPlotLineSeriesUtils;

namespace Corvane.LogBook.Graph;

/// <summary>Draws several curves on one axis.</summary>
internal sealed class PlotMultiSeriesAxis : IPlotWithPlot
{
    public void AddSeriesToPlotModel(GraphSeriesType seriesType, GraphSeriesData sampleDataObject, PlotModel plotModel, GraphStyleContainer styleContainer, string diveName)
    {
        if (sampleDataObject is not LineGraphMultiSeriesListData curves) return;
        var subTypes = GraphSeriesCategoryResolver.GetSeriesSubtypeForSeries(seriesType);
        // Each dive adds a line per subtype, so with 3 subtypes and 6 lines present this is dive 6
        // / 3 = 2, counting from zero. It is worked out before the loop adds more.
        var dive = GetNumberOfExistingSeriesWithType(seriesType, plotModel, styleContainer) / subTypes.Count;
        // Zip stops at the shorter side, so a surplus list or subtype is ignored.
        foreach (var (subType, points) in subTypes.Zip(curves.MultiSeriesPoints))
        {
            var series = new LineSeries();
            series.Points.AddRange(points.ToDataPoints());
            AddLine(series, seriesType, subType, plotModel, styleContainer, dive, diveName);
        }
    }

    public void AddAxisToPlotModel(GraphSeriesType seriesType, GraphSeriesData sampleDataObject, PlotModel plotModel)
    {
        if (sampleDataObject is LineGraphMultiSeriesListData curves)
            DiveGraphPlotAxisUtils.WidenOrCreateAxis(seriesType, plotModel, curves.MaxValue, curves.MinValue);
    }
}
