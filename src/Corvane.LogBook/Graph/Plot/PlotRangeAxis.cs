using System.Numerics;
using OxyPlot;

namespace Corvane.LogBook.Graph;

/// <summary>Draws the highest, average and lowest values of many dives as three lines.</summary>
internal sealed class PlotRangeAxis : IPlotWithPlot
{
    public void AddSeriesToPlotModel(GraphSeriesType seriesType, GraphSeriesData sampleDataObject, PlotModel plotModel, GraphStyleContainer styleContainer, string diveName)
    {
        if (sampleDataObject is not GraphRangeData range) return;
        AddLine("common/maximum_abbreviation", range.MaxSeriesPoints, range.SeriesMessages_1, dashIndex: 2);
        AddLine("common/average_abbreviation", range.AverageSeriesPoints, range.SeriesMessages_2, dashIndex: 0);
        AddLine("common/minimum_abbreviation", range.MinimumSeriesPoints, range.SeriesMessages_3, dashIndex: 1);

        void AddLine(string term, List<Vector2> points, List<MessagePoint> messages, int dashIndex)
        {
            if (points.Count == 0) return;
            var series = new AiLineSeries { ValidDataPointSets = [points.ToDataPoints()], AiMessagePoints = messages };
            series.Points.AddRange(series.ValidDataPointSets[0]);
            DiveGraphPlotLineSeriesUtils.AddLine(series, seriesType, range.SubType, plotModel, styleContainer, dashIndex, diveName: null);
            series.Title += " " + LocalizeHelper.Get(term);
        }
    }

    public void AddAxisToPlotModel(GraphSeriesType seriesType, GraphSeriesData sampleDataObject, PlotModel plotModel)
    {
        if (sampleDataObject is not GraphRangeData range) return;
        var created = DiveGraphPlotAxisUtils.WidenOrCreateAxis(seriesType, plotModel, range.MaxValue, 0);
        if (created is not null && seriesType == GraphSeriesType.Depth) DiveGraphPlotAxisUtils.SetAxisAsDepth(created);
    }
}
