using OxyPlot;
using OxyPlot.Series;

namespace Corvane.LogBook.Graph;

/// <summary>What all series of the dive graph have in common: keys, title, colour, visibility and the dive they belong to.</summary>
internal static class DiveGraphPlotLineSeriesUtils
{
    /// <summary>Gives a line its axis and title, and a colour if it has none yet, and adds it to the model.</summary>
    /// <param name="dashIndex">Position among the dives drawn so far that have this series.</param>
    public static void AddLine(
        LineSeries series, GraphSeriesType seriesType, GraphSeriesSubtype subType, PlotModel plotModel, GraphStyleContainer styleContainer, int dashIndex, string? diveName)
    {
        series.YAxisKey = DiveGraphPlotAxisUtils.GetAxisKey(seriesType);
        series.LineJoin = LineJoin.Miter;
        (series.Decimator, series.MinimumSegmentLength) = (CurveSimplifier.Simplify, 0);
        series.StrokeThickness = PlotGraphConstants.DEFAULT_LINE_THICKNESS;
        if (series.Color.IsAutomatic()) series.Color = GetPlotColor(styleContainer, seriesType, subType);
        series.Title = GraphSeriesLocalizations.GetTranslationForSubseries(seriesType, subType);
        AddSeries(series, seriesType, plotModel, styleContainer, dashIndex, diveName);
    }

    /// <summary>Adds a series of any class that already has its value axis, colours and title.</summary>
    public static void AddSeries(
        XYAxisSeries series, GraphSeriesType seriesType, PlotModel plotModel, GraphStyleContainer styleContainer, int dashIndex, string? diveName)
    {
        series.XAxisKey = PlotGraphConstants.XAxisKeyTime;
        series.TrackerKey = DiveGraphPlotAxisUtils.GetAxisKey(seriesType);
        series.Tag = seriesType;
        series.ToolTip = diveName;
        series.IsVisible = styleContainer.IsShown(seriesType);
        PlotLineSeriesDashUtil.SetSeriesDashes(series, dashIndex);
        plotModel.Series.Add(series);
    }

    /// <summary>The colour of the line, else of the series, else white.</summary>
    public static OxyColor GetPlotColor(GraphStyleContainer styleContainer, GraphSeriesType seriesType, GraphSeriesSubtype subType)
        => styleContainer.SeriesColourMap.GetValueOrDefault(GraphSeriesDictionaries.GetColourKey(seriesType, subType), OxyColors.White);

    /// <summary>How many lines of the type the model has; 0 when the dives' lines are not told apart.</summary>
    public static int GetNumberOfExistingSeriesWithType(GraphSeriesType seriesType, PlotModel plotModel, GraphStyleContainer styleContainer)
        => styleContainer.DistinguishMultigraphLines ? plotModel.Series.Count(series => series.Tag is GraphSeriesType type && type == seriesType) : 0;
}
