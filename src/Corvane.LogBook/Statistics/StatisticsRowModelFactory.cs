using Corvane.Dives;

namespace Corvane.LogBook.Statistics;

/// <summary>Works a statistic out for every group of dives.</summary>
internal static class StatisticsRowModelFactory
{
    public static StatisticRowModel CreateRow(IReadOnlyList<IReadOnlyList<DiveLog>> divesByCategory, AggregateModel aggregate)
        => new(aggregate.PrimaryKey, aggregate.DisplayName, [.. divesByCategory.Select(aggregate.Aggregator.Aggregate)]);
}
