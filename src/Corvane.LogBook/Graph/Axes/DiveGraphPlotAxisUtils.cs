using OxyPlot;
using OxyPlot.Axes;

namespace Corvane.LogBook.Graph;

/// <summary>The value axis of each series type, found by its graph key.</summary>
internal static class DiveGraphPlotAxisUtils
{
    /// <summary>Widens the axis of the type. The first dive creates it, on the right and hidden; then it is returned.</summary>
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

    public static Axis? GetExistingAxisForSeriesType(GraphSeriesType seriesType, PlotModel plotModel)
        => plotModel.Axes.FirstOrDefault(axis => axis.Key == GetAxisKey(seriesType));

    public static string GetAxisKey(GraphSeriesType seriesType) => GraphSeriesDictionaries.GraphKeys.GetValueOrDefault(seriesType, "");

    /// <summary>Depth grows downwards, and its axis is always seen.</summary>
    public static void SetAxisAsDepth(Axis axis)
    {
        (axis.StartPosition, axis.EndPosition) = (1, 0);
        axis.Position = AxisPosition.Left;
        axis.IsAxisVisible = true;
    }
}
