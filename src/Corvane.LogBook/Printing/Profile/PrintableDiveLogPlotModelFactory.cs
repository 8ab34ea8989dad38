using Corvane.Dives;
using Corvane.LogBook.Graph;
using OxyPlot;
using static Corvane.Foundation.SettingDefinitions;

namespace Corvane.LogBook.Printing;

/// <summary>Makes the profile of a dive for paper, and the three lines that sum it up.</summary>
internal static class PrintableDiveLogPlotModelFactory
{
    private const float GRAPH_SCALE = 2.5f;
    private const int FONT_SIZE = 20;

    /// <summary>Keeps the titles of the axes off the numbers, as letters are larger here than on the screen.</summary>
    private const double TITLE_DISTANCE = 9;

    /// <summary>Left and below, the numbers of the axes set the margin. At the right there is room for half of the last time.</summary>
    private static readonly OxyThickness PLOT_MARGINS = new(double.NaN, 15, 45, double.NaN);

    public static PrintableDiveLogPlotModel BuildPrintableDiveLogPlotModel(DiveLog diveLog, IReadOnlyList<DiveLogSample> diveLogRecords)
    {
        var plotModel = OffscreenPlotModelWithDataGenerator.GetPlotModelWithData(diveLog, diveLogRecords, GraphStyles.PageSeries, GraphStyles.Page);
        plotModel.DefaultFontSize = FONT_SIZE;
        plotModel.PlotMargins = PLOT_MARGINS;
        foreach (var axis in plotModel.Axes) axis.AxisTitleDistance = TITLE_DISTANCE;
        return new(plotModel, GRAPH_SCALE);
    }

    public static string GetBottomTime(DiveLog diveLog) => "Duration: " + UnitFormatter.FriendlyTimeFromSeconds(diveLog.DiveLogFooter.DiveTimeInSeconds);

    public static string GetAverageDepth(DiveLog diveLog) => "Average Depth: " + Depth(diveLog, diveLog.InterpretedLogData.AverageDepth);

    public static string GetMaxDepth(DiveLog diveLog) => "Max Depth: " + Depth(diveLog, diveLog.DiveLogFooter.MaxDiveDepth);

    /// <summary>A depth that was never set is 0, or a number far below.</summary>
    private static string Depth(DiveLog diveLog, float depth) => depth <= 0 || !DiveLogDepthUtil.IsUnitKnown(diveLog)
        ? LocalizeHelper.Get("dive_computer/not_applicable_abbreviation")
        : UnitFormatter.FormatDepth(depth, (LengthUnits)diveLog.DiveLogHeader.DepthUnitSystem, Settings.LengthUnit, "0.0");
}
