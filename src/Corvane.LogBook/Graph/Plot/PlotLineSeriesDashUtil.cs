using OxyPlot;
using OxyPlot.Series;

namespace Corvane.LogBook.Graph;

/// <summary>Dashes by which the same series of several dives are told apart, with an icon of the dashes in the title.</summary>
internal static class PlotLineSeriesDashUtil
{
    private static readonly double[] _dashStyles = [0, 4, 12];
    private static readonly string[] _dashIcons = ["–––  ", "‒\u2009‒  ", "‐\u2009‐\u2009‐  "];

    public static void SetSeriesDashes(Series series, int seriesIndex)
    {
        var colour = OxyColors.White;
        switch (series)
        {
            case LineSeries line:
                (line.Dashes, colour) = (GetLineStyleDashArray(seriesIndex), line.Color);
                break;
            case LinearColourBarSeries bars:
                (bars.Dashes, colour) = (GetLineStyleDashArray(seriesIndex), bars.FillColor);
                break;
        }

        series.Title = UIStandards.ApplyColour($"{colour.R:X2}{colour.G:X2}{colour.B:X2}", GetToolTipIconForDashType(seriesIndex)) + series.Title;
    }

    /// <summary>How many dashes share a fixed length: the more, the finer. 0 is a solid line.</summary>
    public static double[] GetLineStyleDashArray(int seriesIndex) => [_dashStyles[seriesIndex % _dashStyles.Length]];

    public static string GetToolTipIconForDashType(int seriesIndex) => _dashIcons[seriesIndex % _dashIcons.Length];
}
