using System.Globalization;
using OxyPlot;
using OxyPlot.Series;
using static Corvane.LogBook.Graph.GraphSeriesType;

namespace Corvane.LogBook.Graph;

/// <summary>
/// Average, highest and lowest value of a series over a stretch of a dive, up to both ends. Readings may be far apart, so the
/// average is that of the line through them. Gaps in the readings don't count.
/// </summary>
internal static class DiveGraphHitPointStatsAssembler
{
    private static readonly GraphSeriesType[] SupportedAverageDataSeries = [Depth, GasDensity, Sac, Temperature];

    /// <summary>None for a series without statistics, and when start and end are in different dives.</summary>
    public static string? GetAverage(PlotElement source, TrackerHitResult start, TrackerHitResult end)
        => Between(source, start, end) is { Count: > 0 } runs && source is DataPointSeries series
            ? $"{LocalizeHelper.Get("common/average_abbreviation")}: {DiveGraphHitPointDataAssembler.WithUnit(Average(runs), series)}"
            : null;

    public static string? GetMaxMin(PlotElement source, TrackerHitResult start, TrackerHitResult end)
    {
        if (Between(source, start, end) is not { Count: > 0 } runs || source is not DataPointSeries { Tag: GraphSeriesType type } series) return null;
        var values = runs.SelectMany(run => run).Select(point => point.Y).ToList();
        // A series that never rises above 0 has no highest value to tell.
        if (values.Max() is var highest && highest <= 0) return null;
        var digits = GraphSeriesDictionaries.GetDecimals(type);
        return $"{LocalizeHelper.Get("common/maximum_abbreviation")}: {Math.Round(highest, digits).ToString(CultureInfo.CurrentCulture)},  "
            + $"{LocalizeHelper.Get("common/minimum_abbreviation")}: {DiveGraphHitPointDataAssembler.WithUnit(values.Min(), series)}";
    }

    /// <summary>The unbroken runs of readings within the stretch.</summary>
    private static List<List<DataPoint>> Between(PlotElement source, TrackerHitResult start, TrackerHitResult end)
    {
        if (start.Series.ToolTip != end.Series.ToolTip || source is not DataPointSeries { Tag: GraphSeriesType type } series) return [];
        if (!SupportedAverageDataSeries.Contains(type) || !DiveGraphHitPointDataAssembler.HasUnit(series)) return [];
        var (from, to) = (Math.Min(start.DataPoint.X, end.DataPoint.X), Math.Max(start.DataPoint.X, end.DataPoint.X));
        var runs = series is AiLineSeries { ValidDataPointSets: var unbroken } ? unbroken : [series.Points];
        return [.. runs.Select(run => run.Between(from, to)).Where(run => run.Count > 0)];
    }

    private static double Average(List<List<DataPoint>> runs)
    {
        var (sum, seconds) = (0d, 0d);
        foreach (var run in runs)
        {
            foreach (var (one, next) in run.Zip(run.Skip(1)))
            {
                sum += (next.X - one.X) * (one.Y + next.Y) / 2;
                seconds += next.X - one.X;
            }
        }

        // Single readings between gaps last no time.
        return seconds > 0 ? sum / seconds : runs.Average(run => run[0].Y);
    }
}
