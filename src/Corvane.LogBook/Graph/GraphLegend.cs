using OxyPlot;
using OxyPlot.Series;

namespace Corvane.LogBook.Graph;

/// <summary>
/// Names the lines of a graph in a text with colour tags: all series of one dive, but only the profiles of several dives that lie
/// over one another.
/// </summary>
public static class GraphLegend
{
    private const string Gap = "      ";

    public static string Write(PlotModel plotModel, GraphDisplayType displayType)
    {
        var lines = plotModel.Series.Where(series => series is DataPointSeries { IsVisible: true, Points.Count: > 0, ToolTip: not "" }).ToList();
        var profiles = lines.Where(line => line.Tag is GraphSeriesType.Depth).ToList();
        return profiles.Count > 1 && displayType != GraphDisplayType.Sequential
            ? string.Join(Gap, profiles.Select(profile => profile.ToolTip is null ? profile.Title : $"{profile.Title} {profile.ToolTip}"))
            : string.Join(Gap, lines.Select(line => line.Title).Distinct());
    }
}
