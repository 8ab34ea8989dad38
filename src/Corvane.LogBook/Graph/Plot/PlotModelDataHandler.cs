using OxyPlot;
using OxyPlot.Series;

namespace Corvane.LogBook.Graph;

/// <summary>Fills a plot model with dives.</summary>
internal static class PlotModelDataHandler
{
    private static readonly PlotRangeAxis RangeAssembler = new();

    public static void SetPlotModelWithGraphableData(
        IReadOnlyList<GraphableDataContainer> graphableDataList, PlotModel plotModel, GraphStyleContainer styleContainer, GraphStyleModel styleModel)
    {
        foreach (var dive in graphableDataList) SetPlotModelData(dive.GraphableData, plotModel, styleContainer, styleModel, dive.DiveName);
        var hasSeveralDives = LineStrength.HasSeveralDives(plotModel);
        foreach (var line in plotModel.Series.OfType<LineSeries>()) LineStrength.Set(line, isHovered: false, hasSeveralDives);
        if (graphableDataList.Count > 1 && styleContainer.GraphDisplayType == GraphDisplayType.Sequential) PlotSeriesAxisTime.HideTimeAxisLabels(plotModel);
    }

    /// <summary>Adds one dive, unless it is over after a second.</summary>
    public static void SetPlotModelData(
        IReadOnlyDictionary<GraphSeriesType, GraphSeriesData> seriesData, PlotModel plotModel, GraphStyleContainer styleContainer, GraphStyleModel styleModel, string diveName)
    {
        var length = GetLargestRecordInSeries(seriesData);
        if (length <= 1) return;
        PlotSeriesAxisTime.UpdatePlotModelTimeAxis(plotModel, length, styleModel.TimeIntervalLength);
        foreach (var (type, data) in seriesData)
        {
            if (!GraphSeriesDictionaries.GraphSeriesAxesAssmeblers.TryGetValue(type, out var assembler)) continue;
            if (styleContainer.GraphDisplayType == GraphDisplayType.Range) assembler = RangeAssembler;
            assembler.AddSeriesToPlotModel(type, data, plotModel, styleContainer, diveName);
            assembler.AddAxisToPlotModel(type, data, plotModel);
        }
    }

    /// <summary>Shows or hides a series of all dives; the caller redraws.</summary>
    public static void SetSeriesVisible(PlotModel plotModel, GraphSeriesType seriesType, bool isVisible)
    {
        foreach (var series in plotModel.Series)
            if (series.Tag is GraphSeriesType type && type == seriesType) series.IsVisible = isVisible;
        // An axis that stayed without its series would seem to belong to another one. The depth axis serves several series.
        if (!isVisible && seriesType != GraphSeriesType.Depth && DiveGraphPlotAxisUtils.GetExistingAxisForSeriesType(seriesType, plotModel) is { } axis) axis.IsAxisVisible = false;
    }

    /// <summary>The end of the dive in seconds.</summary>
    public static float GetLargestRecordInSeries(IReadOnlyDictionary<GraphSeriesType, GraphSeriesData> seriesData)
    {
        switch (seriesData.GetValueOrDefault(GraphSeriesType.Depth))
        {
            case LineGraphGenericSeriesData depth: return depth.LargestTimePoint;
            case GraphRangeData range: return range.LargestTimePoint;
        }

        // In a range only the first of the results has the depth; the others hold further tanks and gases.
        return seriesData.Values.OfType<GraphRangeData>().FirstOrDefault()?.LargestTimePoint ?? 0;
    }
}
