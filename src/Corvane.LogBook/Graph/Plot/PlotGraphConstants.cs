namespace Corvane.LogBook.Graph;

internal static class PlotGraphConstants
{
    /// <summary>Key of the time axis.</summary>
    public const string XAxisKeyTime = "TIME";

    /// <summary>Key of the axis for depths that cannot be compared with others.</summary>
    public const string YAxisKeyDepthWithoutUnit = "DepthWithoutUnit";

    public const int LinearBarSeriesHoverIntensity = 4;
    public const double DEFAULT_LINE_THICKNESS = 1.5;
    public const double DEFAULT_AXIS_THICKNESS = 3;
    public const double AxisTitleDistance = 3;
    public const double AxisTickToLabelDistance = 4;
}
