using OxyPlot;
using OxyPlot.Axes;

namespace Corvane.LogBook.Graph;

/// <summary>Ranges, steps and looks of the graph's axes.</summary>
internal static class PlotLinearAxisUtil
{
    private const float Padding = 0.05f;
    private const int Steps = 5;
    private const int GridLineStyleType = 1;
    private const byte LineAlpha = 0x1C;

    /// <summary>Sets the axis to the range of the first dive, and widens it for later dives that need more.</summary>
    public static void UpdateAxisRange(Axis axis, float max, float min)
    {
        var pad = (max - min) * Padding;
        var span = max - min + 2 * pad;
        if (double.IsNaN(axis.Maximum) || double.IsPositiveInfinity(axis.MaximumRange))
        {
            (axis.Maximum, axis.Minimum, axis.MaximumRange) = (max + pad, min - pad, span);
            SetAxisStep(axis, max * 1.1 - min, Steps);
            return;
        }

        var (growsUp, growsDown) = (axis.Maximum < max, axis.Minimum > min);
        if (growsUp) axis.Maximum = max + pad;
        if (growsDown) axis.Minimum = min - pad;
        // An axis never shows more than this range, so it has to hold all dives together.
        axis.MaximumRange = Math.Max(axis.MaximumRange, Math.Max(span, axis.Maximum - axis.Minimum));
        if (growsUp || growsDown) SetAxisStep(axis, axis.Maximum * 1.1 - axis.Minimum, Steps);
    }

    /// <summary>
    /// Divides the range into about <paramref name="count"/> steps, each a half, a whole number or, when large, a multiple of 50.
    /// </summary>
    public static void SetAxisStep(Axis axis, double range, int count)
    {
        var step = Math.Abs(range) / count;
        if (step < 1) step = Math.Round(step * 2, MidpointRounding.AwayFromZero) / 2;
        if (step > 1) step = Math.Ceiling(step);
        if (step > 100) step = CreateRoundedValue(step, 50);
        if (step > 0 && double.IsFinite(step)) axis.MajorStep = step;
    }

    /// <summary>The next multiple of <paramref name="target"/>, or the value itself if it is one.</summary>
    public static double CreateRoundedValue(double value, int target) => value % target is not 0 and var rest ? value + (target - rest) : value;

    /// <summary>Texts take the colour itself, lines a faint shade of it.</summary>
    public static void FormatAxisColours(Axis axis, OxyColor colour)
    {
        axis.TitleColor = axis.TextColor = colour;
        axis.AxislineColor = axis.TicklineColor = axis.MinorTicklineColor = OxyColor.FromAColor(LineAlpha, colour);
    }

    public static void FormatAxisGridLines(Axis axis, bool withGridLines)
    {
        var style = GraphGridLineStyleData.Get(GridLineStyleType);
        axis.MajorGridlineColor = OxyColor.Parse(style.MajorGridLineColour);
        axis.MinorGridlineColor = OxyColor.Parse(style.MinorGridLineColour);
        axis.MajorGridlineThickness = style.MajorGridLineThickness;
        axis.MinorGridlineThickness = withGridLines ? style.MinorGridLineThickness : 0;
        axis.MajorGridlineStyle = withGridLines ? style.MajorGridLineStyle : LineStyle.None;
        axis.MinorGridlineStyle = withGridLines ? style.MinorGridLineStyle : LineStyle.None;
        axis.AxislineStyle = LineStyle.Automatic;
        axis.AxislineThickness = PlotGraphConstants.DEFAULT_AXIS_THICKNESS;
    }
}
