using OxyPlot;
using OxyPlot.Series;
using static Corvane.LogBook.Graph.DiveGraphPlotLineSeriesUtils;

namespace Corvane.LogBook.Graph;

/// <summary>Draws the decompression stops as an area on the depth axis.</summary>
internal sealed class PlotSeriesAxisDeco : IPlotWithPlot
{
    private const int MostPoints = 1000;

    public void AddSeriesToPlotModel(GraphSeriesType seriesType, GraphSeriesData sampleDataObject, PlotModel plotModel, GraphStyleContainer styleContainer, string diveName)
    {
        if (sampleDataObject is not GraphDecoData deco) return;
        deco.DecoStopPoints = DownsampleUtility.LargestTriangleThreeBuckets(deco.DecoStopPoints, MostPoints);
        var dive = GetNumberOfExistingSeriesWithType(seriesType, plotModel, styleContainer);
        var series = new DecoMessageAreaSeries
        {
            Title = DiveGraphPlotAxisUtils.GetAxisKey(seriesType),
            YAxisKey = DiveGraphPlotAxisUtils.GetAxisKey(GraphSeriesType.Depth),
            Color = styleContainer.SeriesColourMap.GetValueOrDefault(GraphSeriesDictionaries.GraphColourKeys[seriesType], OxyColors.Red),
            // The upper edge of the area, at the surface, has no line. Of several dives only the first has its area filled.
            Color2 = OxyColors.Transparent,
            IsFilled = dive == 0,
            LineJoin = LineJoin.Miter,
            StrokeThickness = PlotGraphConstants.DEFAULT_LINE_THICKNESS,
            TrackerDataPoints = deco.TrackerPoints.ToDataPoints(),
            DecoMessagePoints = deco.MessagePoints,
            TtsMessagePoints = deco.TtsMessagePoints,
            TtsAtPlusFiveMessagePoints = deco.TtsAtPlusFiveMessagePoints,
        };
        series.Points.AddRange(deco.DecoStopPoints.ToDataPoints());
        AddSeries(series, seriesType, plotModel, styleContainer, dive, diveName);
    }

    public void AddAxisToPlotModel(GraphSeriesType seriesType, GraphSeriesData sampleDataObject, PlotModel plotModel)
    {
        // Decompression stops are drawn on the depth axis.
    }
}
