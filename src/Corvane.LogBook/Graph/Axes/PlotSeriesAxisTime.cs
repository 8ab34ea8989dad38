using OxyPlot;
using OxyPlot.Axes;

namespace Corvane.LogBook.Graph;

/// <summary>The common time axis of all series and dives.</summary>
internal static class PlotSeriesAxisTime
{
    private const float Margin = 0.01f;

    // Seconds. The axis of a longer dive ends on a full minute.
    private const float LongDive = 300;

    /// <summary>Creates the axis, or widens it when a dive ends later than those before.</summary>
    public static void UpdatePlotModelTimeAxis(PlotModel plotModel, float maxIntervalInSeconds, int timeIntervalLength)
    {
        if (GetExistingTimeAxis(plotModel) is { } existing)
        {
            UpdateAxisIntervals(existing, maxIntervalInSeconds);
            return;
        }

        var axis = new CVTimeAxis
        {
            Position = AxisPosition.Bottom,
            Key = PlotGraphConstants.XAxisKeyTime,
            AxisTickToLabelDistance = 1.5 * PlotGraphConstants.AxisTickToLabelDistance,
            IntervalLength = timeIntervalLength,
            Tag = GraphSeriesType.Time,
        };
        UpdateAxisIntervals(axis, maxIntervalInSeconds);
        PlotLinearAxisUtil.FormatAxisColours(axis, plotModel.TextColor);
        PlotLinearAxisUtil.FormatAxisGridLines(axis, GraphPreferences.GetGraphGridPreference());
        plotModel.Axes.Add(axis);
    }

    public static CVTimeAxis? GetExistingTimeAxis(PlotModel plotModel) => plotModel.Axes.OfType<CVTimeAxis>().FirstOrDefault();

    /// <summary>For dives shown one after the other, which have no common time.</summary>
    public static void HideTimeAxisLabels(PlotModel plotModel)
    {
        if (GetExistingTimeAxis(plotModel) is { } axis) axis.TextColor = axis.TicklineColor = OxyColors.Transparent;
    }

    private static void UpdateAxisIntervals(CVTimeAxis axis, float maxIntervalInSeconds)
    {
        var end = maxIntervalInSeconds > LongDive ? (float)PlotLinearAxisUtil.CreateRoundedValue(maxIntervalInSeconds, 60) : maxIntervalInSeconds;
        var (top, bottom) = (end + end * Margin, -(end * Margin));
        if (axis.Maximum >= top) return;
        axis.Maximum = axis.AbsoluteMaximum = top;
        axis.Minimum = axis.AbsoluteMinimum = bottom;
    }
}
