using Corvane.Dives;

namespace Corvane.LogBook.Statistics;

/// <summary>Works a statistic out for every group of dives.</summary>
internal static class StatisticsRowModelFactory
{
    public static StatisticRowModel CreateRow(IReadOnlyList<IReadOnlyList<DiveLog>> divesByCategory, AggregateModel aggregate)
    {
        var aggregator = DiveLogAggregatorFactory.GetAggregatorFrom(aggregate);
        return new StatisticRowModel(
            aggregate.PropertyName + aggregate.AggregateFunctionName, aggregate.DisplayName, [.. divesByCategory.Select(aggregator.Aggregate)]);
    }
}
