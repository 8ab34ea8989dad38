using OxyPlot;

namespace Corvane.LogBook.Graph;

/// <summary>How the series of one graph are drawn.</summary>
public sealed class GraphStyleContainer(GraphStyleModel style)
{
    public IReadOnlyDictionary<string, OxyColor> SeriesColourMap { get; } = style.SeriesColourMap;

    /// <summary>Whether the same line of several dives differs in dashes and colour.</summary>
    public bool DistinguishMultigraphLines { get; set; } = true;

    public GraphDisplayType GraphDisplayType { get; set; }

    public bool IsShown(GraphSeriesType seriesType) => !style.HasSeriesMenu || GraphPreferences.GetGraphTogglePreference(seriesType);
}
