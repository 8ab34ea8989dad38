using System.Globalization;
using OxyPlot;
using OxyPlot.Series;
using static Corvane.LogBook.Graph.GraphSeriesType;

namespace Corvane.LogBook.Graph;

/// <summary>Average, highest and lowest value of a series over a stretch of a dive, without its last moment.</summary>
internal static class DiveGraphHitPointStatsAssembler
{
    private static readonly GraphSeriesType[] SupportedAverageDataSeries = [Depth, GasDensity, Sac, Temperature];

    /// <summary>None for a series without statistics, and when start and end are in different dives.</summary>
    public static string? GetAverage(PlotElement source, TrackerHitResult start, TrackerHitResult end)
        => Between(source, start, end) is { Count: > 0 } points && source is DataPointSeries series
            ? $"{LocalizeHelper.Get("common/average_abbreviation")}: {DiveGraphHitPointDataAssembler.WithUnit(points.Average(point => point.Y), series)}"
            : null;

    public static string? GetMaxMin(PlotElement source, TrackerHitResult start, TrackerHitResult end)
    {
        if (Between(source, start, end) is not { Count: > 0 } points || source is not DataPointSeries series) return null;
        // A series that never rises above 0 has no highest value to tell.
        if (points.Max(point => point.Y) is var highest && highest <= 0) return null;
        var digits = DiveGraphHitPointDataAssembler.GetSeriesFormatLength(series);
        return $"{LocalizeHelper.Get("common/maximum_abbreviation")}: {Math.Round(highest, digits).ToString(CultureInfo.CurrentCulture)},  "
            + $"{LocalizeHelper.Get("common/minimum_abbreviation")}: {DiveGraphHitPointDataAssembler.WithUnit(points.Min(point => point.Y), series)}";
    }

    private static List<DataPoint> Between(PlotElement source, TrackerHitResult start, TrackerHitResult end)
    {
        if (start.Series.ToolTip != end.Series.ToolTip || source is not DataPointSeries { Tag: GraphSeriesType type, Points: { Count: > 0 } points } series) return [];
        if (!SupportedAverageDataSeries.Contains(type) || !DiveGraphHitPointDataAssembler.HasUnit(series)) return [];
        var (one, other) = (points.NearestTo(start.DataPoint.X), points.NearestTo(end.DataPoint.X));
        return points.GetRange(Math.Min(one, other), Math.Abs(one - other));
    }
}
