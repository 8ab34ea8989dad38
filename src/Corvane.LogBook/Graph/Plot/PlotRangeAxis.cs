/*
 * Draws a summary of many dives as three lines that share one series type, subtype and axis. The
 * lines come from PlotValidPointsAxis.CreateSeries and differ in dash index and title. Data of
 * another kind is ignored.
 */
using OxyPlot;

namespace Corvane.LogBook.Graph;

/// <summary>Draws the highest, average and lowest values of many dives as three lines.</summary>
internal sealed class PlotRangeAxis : IPlotWithPlot
{
    public void AddSeriesToPlotModel(GraphSeriesType seriesType, GraphSeriesData sampleDataObject, PlotModel plotModel, GraphStyleContainer styleContainer, string diveName)
    {
        if (sampleDataObject is not GraphRangeData range) return;
        AddLine("common/maximum_abbreviation", range.Highest, dashIndex: 2);
        AddLine("common/average_abbreviation", range.Average, dashIndex: 0);
        AddLine("common/minimum_abbreviation", range.Lowest, dashIndex: 1);

        void AddLine(string term, GraphValidPointsData line, int dashIndex)
        {
            var series = PlotValidPointsAxis.CreateSeries(line);
            DiveGraphPlotLineSeriesUtils.AddLine(series, seriesType, range.SubType, plotModel, styleContainer, dashIndex, diveName: null);
            // CreateSeries sets no title, so the term can only be appended once AddLine has run.
            series.Title += " " + LocalizeHelper.Get(term);
        }
    }

    public void AddAxisToPlotModel(GraphSeriesType seriesType, GraphSeriesData sampleDataObject, PlotModel plotModel)
    {
        if (sampleDataObject is not GraphRangeData range) return;
        // The axis reaches down to zero at least: a lowest value of 4 gives 0, one of -2 gives -2.
        // Min throws on an empty list, so Lowest needs a point.
        var created = DiveGraphPlotAxisUtils.WidenOrCreateAxis(seriesType, plotModel, range.MaxValue, Math.Min(0, range.Lowest.SamplePoints.Min(point => point.Y)));
        if (created is not null && seriesType == GraphSeriesType.Depth) DiveGraphPlotAxisUtils.SetAxisAsDepth(created);
    }
}
