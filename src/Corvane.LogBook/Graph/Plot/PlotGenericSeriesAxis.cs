/*
 * Turns curve data into a line series, with a filled variant for the depth profile, and sets up
 * the value axis it is read against; data of any other kind is ignored. Curves without a unit go
 * to an axis of their own, and both methods must agree on that choice, since the series finds its
 * axis by key.
 */
using OxyPlot;
using OxyPlot.Series;
using static Corvane.LogBook.Graph.DiveGraphPlotLineSeriesUtils;

namespace Corvane.LogBook.Graph;

/// <summary>Draws one curve.</summary>
internal sealed class PlotGenericSeriesAxis : IPlotWithPlot
{
    public void AddSeriesToPlotModel(GraphSeriesType seriesType, GraphSeriesData sampleDataObject, PlotModel plotModel, GraphStyleContainer styleContainer, string diveName)
    {
        if (sampleDataObject is not LineGraphGenericSeriesData curve) return;
        // Counted before AddLine adds this series, so the first dive gets 0. The fourth gets 3,
        // which means the second colour and, as 3 % 3 is 0, a solid line again. When lines are not
        // told apart it stays 0.
        var dive = GetNumberOfExistingSeriesWithType(seriesType, plotModel, styleContainer);
        var series = seriesType == GraphSeriesType.Depth ? new DepthLineSeries() : new LineSeries();
        if (series is DepthLineSeries profile)
        {
            // Filled profiles over one another would hide each other. Markers between dives in a row lie above the water.
            if (dive == 0 && curve.MaxValue.Y > 0) profile.Fill = styleContainer.SeriesColourMap.GetValueOrDefault("depth_fill");
            // Two colours and three kinds of dashes tell six dives apart.
            if (dive % 2 == 1) profile.Color = styleContainer.SeriesColourMap.GetValueOrDefault("depth_second", OxyColors.White);
        }

        series.Points.AddRange(curve.SamplePoints.ToDataPoints());
        // Keeps a colour that is already set, so the second depth colour has to be chosen before
        // this call.
        AddLine(series, seriesType, GraphSeriesSubtype.None, plotModel, styleContainer, dive, diveName);
        // Has to follow AddLine, which would overwrite the key with that of the series type.
        if (!curve.HasUnit) series.YAxisKey = PlotGraphConstants.YAxisKeyDepthWithoutUnit;
    }

    public void AddAxisToPlotModel(GraphSeriesType seriesType, GraphSeriesData sampleDataObject, PlotModel plotModel)
    {
        if (sampleDataObject is not LineGraphGenericSeriesData curve) return;
        if (!curve.HasUnit)
        {
            // Returns early so that depths without a unit do not stretch the axis of real ones.
            DiveGraphPlotAxisUtils.WidenOrCreateDepthAxisWithoutUnit(plotModel, curve.MaxValue.Y);
            return;
        }

        var created = DiveGraphPlotAxisUtils.WidenOrCreateAxis(seriesType, plotModel, curve.MaxValue.Y, curve.MinValue);
        if (created is not null && seriesType == GraphSeriesType.Depth) DiveGraphPlotAxisUtils.SetAxisAsDepth(created);
    }
}
