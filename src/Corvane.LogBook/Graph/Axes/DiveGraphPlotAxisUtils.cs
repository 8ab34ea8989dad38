using OxyPlot;
using OxyPlot.Axes;

namespace Corvane.LogBook.Graph;

/// <summary>The value axis of each series type, found by its graph key.</summary>
internal static class DiveGraphPlotAxisUtils
{
    /// <summary>Widens the axis of the series type. If there is none yet, creates a hidden one and returns it.</summary>
    public static ValueAxis? WidenOrCreateAxis(GraphSeriesType seriesType, PlotModel plotModel, float maxValue, float minValue)
    {
        if (GetExistingAxisForSeriesType(seriesType, plotModel) is { } existing)
        {
            PlotLinearAxisUtil.UpdateAxisRange(existing, maxValue, minValue);
            return null;
        }

        var axis = new ValueAxis
        {
            Position = AxisPosition.Right,
            Title = GraphSeriesLocalizations.GetTranslationForSeries(seriesType),
            Key = GetAxisKey(seriesType),
            Unit = GraphSeriesDictionaries.SeriesAxisUnits.GetValueOrDefault(seriesType),
            AxisTitleDistance = PlotGraphConstants.AxisTitleDistance,
            AxisTickToLabelDistance = PlotGraphConstants.AxisTickToLabelDistance,
            IsAxisVisible = false,
            IsPanEnabled = false,
            IsZoomEnabled = false,
        };
        PlotLinearAxisUtil.UpdateAxisRange(axis, maxValue, minValue);
        PlotLinearAxisUtil.FormatAxisGridLines(axis, GraphPreferences.GetGraphGridPreference());
        PlotLinearAxisUtil.FormatAxisColours(axis, plotModel.TextColor);
        plotModel.Axes.Add(axis);
        return axis;
    }

    /// <summary>The axis for depths whose unit the log doesn't tell. It is always hidden.</summary>
    public static void WidenOrCreateDepthAxisWithoutUnit(PlotModel plotModel, float deepest)
    {
        if (Find(PlotGraphConstants.YAxisKeyDepthWithoutUnit, plotModel) is not { } axis)
        {
            axis = new LinearAxis { Key = PlotGraphConstants.YAxisKeyDepthWithoutUnit, IsPanEnabled = false, IsZoomEnabled = false };
            SetAxisAsDepth(axis);
            axis.IsAxisVisible = false;
            plotModel.Axes.Add(axis);
        }

        PlotLinearAxisUtil.UpdateAxisRange(axis, deepest, 0);
    }

    public static Axis? GetExistingAxisForSeriesType(GraphSeriesType seriesType, PlotModel plotModel) => Find(GetAxisKey(seriesType), plotModel);

    public static string GetAxisKey(GraphSeriesType seriesType) => GraphSeriesDictionaries.GraphKeys.GetValueOrDefault(seriesType, "");

    /// <summary>Depth grows downwards, and its axis is always seen.</summary>
    public static void SetAxisAsDepth(Axis axis)
    {
        (axis.StartPosition, axis.EndPosition) = (1, 0);
        axis.Position = AxisPosition.Left;
        axis.IsAxisVisible = true;
    }

    private static Axis? Find(string key, PlotModel plotModel) => plotModel.Axes.FirstOrDefault(axis => axis.Key == key);
}
