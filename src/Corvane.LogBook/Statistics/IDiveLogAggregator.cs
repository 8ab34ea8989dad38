using Corvane.Dives;

namespace Corvane.LogBook.Statistics;

/// <summary>Makes one display text of many dives.</summary>
internal interface IDiveLogAggregator
{
    string Aggregate(IReadOnlyList<DiveLog> dives);
}
