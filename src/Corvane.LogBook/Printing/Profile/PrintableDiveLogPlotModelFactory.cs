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

    private static string NotApplicable => LocalizeHelper.Get("dive_computer/not_applicable_abbreviation");

    public static PrintableDiveLogPlotModel BuildPrintableDiveLogPlotModel(DiveLog diveLog, IReadOnlyList<DiveLogSample> diveLogRecords)
    {
        var plotModel = OffscreenPlotModelWithDataGenerator.GetPlotModelWithData(diveLog, diveLogRecords, GraphStyles.PageSeries, GraphStyles.Page);
        plotModel.DefaultFontSize = FONT_SIZE;
        plotModel.PlotMargins = PLOT_MARGINS;
        foreach (var axis in plotModel.Axes) axis.AxisTitleDistance = TITLE_DISTANCE;
        return new(plotModel, GRAPH_SCALE);
    }

    public static string GetBottomTime(DiveLog diveLog) => "Duration: " + (ToldValues.Duration(diveLog) is { } seconds ? UnitFormatter.FriendlyTimeFromSeconds(seconds) : NotApplicable);

    public static string GetAverageDepth(DiveLog diveLog) => "Average Depth: " + Depth(diveLog, diveLog.InterpretedLogData.AverageDepth is > 0 and var depth ? depth : null);

    public static string GetMaxDepth(DiveLog diveLog) => "Max Depth: " + Depth(diveLog, ToldValues.GreatestDepth(diveLog));

    private static string Depth(DiveLog diveLog, float? depth) => depth is { } known && DiveLogDepthUtil.IsUnitKnown(diveLog)
        ? UnitFormatter.FormatDepth(known, (LengthUnits)diveLog.DiveLogHeader.DepthUnitSystem, Settings.LengthUnit, "0.0")
        : NotApplicable;
}
