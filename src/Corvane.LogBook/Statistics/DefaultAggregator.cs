using Corvane.Dives;

namespace Corvane.LogBook.Statistics;

/// <summary>For a statistic that nobody knows.</summary>
internal sealed class DefaultAggregator : IDiveLogAggregator
{
    public string Aggregate(IReadOnlyList<DiveLog> dives) => "--";
}
