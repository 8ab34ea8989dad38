using OxyPlot;
using OxyPlot.Series;

namespace Corvane.LogBook.Graph;

/// <summary>
/// How strongly the lines of a graph are drawn. With several dives, all but the profiles and the line under the pointer are faint.
/// </summary>
internal static class LineStrength
{
    private const double HoverThickness = PlotGraphConstants.DEFAULT_LINE_THICKNESS * 1.8;
    private const double ThinThickness = 1;
    private const byte HalfAlpha = 0x80;

    public static bool HasSeveralDives(PlotModel plotModel) => plotModel.Series.Count(series => series.Tag is GraphSeriesType.Depth) > 1;

    public static bool IsHovered(LineSeries line) => line.StrokeThickness == HoverThickness;

    /// <summary>Returns whether the line looks different now.</summary>
    public static bool Set(LineSeries line, bool isHovered, bool hasSeveralDives)
    {
        var isThin = hasSeveralDives && !isHovered && line.Tag is not GraphSeriesType.Depth;
        var thickness = isHovered ? HoverThickness : isThin ? ThinThickness : PlotGraphConstants.DEFAULT_LINE_THICKNESS;
        if (line.StrokeThickness == thickness) return false;
        line.StrokeThickness = thickness;
        line.Color = OxyColor.FromAColor(isThin ? HalfAlpha : byte.MaxValue, line.Color);
        return true;
    }
}
