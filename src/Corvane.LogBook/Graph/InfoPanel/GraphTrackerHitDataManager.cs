using OxyPlot;
using OxyPlot.Series;
using static Corvane.Foundation.UIStandards;

namespace Corvane.LogBook.Graph;

/// <summary>Writes the lines of the info panel.</summary>
internal static class GraphTrackerHitDataManager
{
    public static List<InfoPanelLine> GetInterpretedDataForHitResult(TrackerHitResult hit, bool hoveredSeriesOnly) => Write(hit, hoveredSeriesOnly, _ => null);

    /// <summary>The values at the moving end of a stretch, with averages over it.</summary>
    public static List<InfoPanelLine> GetInterpretedDataBetweenResultsWithAverage(TrackerHitResult start, TrackerHitResult end, bool hoveredSeriesOnly)
        => Write(end, hoveredSeriesOnly, source => DiveGraphHitPointStatsAssembler.GetAverage(source, start, end));

    /// <summary>The values where a stretch begins, with the highest and the lowest over it.</summary>
    public static List<InfoPanelLine> GetInterpretedDataBetweenResultsWithMaxMin(TrackerHitResult start, TrackerHitResult end, bool hoveredSeriesOnly)
        => Write(start, hoveredSeriesOnly, source => DiveGraphHitPointStatsAssembler.GetMaxMin(source, start, end));

    private static List<InfoPanelLine> Write(TrackerHitResult hit, bool hoveredSeriesOnly, Func<PlotElement, string?> getStatistics)
    {
        var data = DiveGraphHitPointDataAssembler.GetDataForHitResult(hit, hoveredSeriesOnly);
        var hasSeveralDives = data.Select(entry => entry.Source.ToolTip).Distinct().Count() > 1;
        // A panel with all series of several dives would hide the graph.
        var isBrief = hasSeveralDives && !hoveredSeriesOnly;
        if (isBrief) data.RemoveAll(entry => entry is not { Source: Series, SeriesType: GraphSeriesType.Time or GraphSeriesType.Depth });
        var lines = new List<InfoPanelLine>();
        foreach (var entry in data)
        {
            var colour = entry.IsHoveredOver ? DiveGraphHitPointDataAssembler.Highlighted : ColourStrings.TITLE;
            var dive = hasSeveralDives && entry is { SeriesType: not GraphSeriesType.Time, Source.ToolTip: { Length: > 0 } name } ? $"   ({name})" : "";
            lines.Add(new(ApplyColour(colour, entry.Title + dive), entry.Value));
            if (entry.Details is { } details) lines.Add(new(ApplyColour(colour, Indent + details.Title), details.Value));
            if (!isBrief && entry.SeriesType != GraphSeriesType.Time && getStatistics(entry.Source) is { } statistics) lines.Add(new("", ApplyColour(colour, statistics)));
        }

        return lines;
    }

    private const string Indent = "      ";
}
