using Corvane.Dives;

namespace Corvane.LogBook.Statistics;

/// <summary>Takes a value from each dive that has one, makes a single value of them, and writes that as the diver reads it.</summary>
internal sealed class GenericAggregator<T>(
    Func<IReadOnlyList<DiveLog>, T[]> getAggregateProperties, Func<T[], T> getAggregateValue, Func<T, string> formatAggregate) : IDiveLogAggregator
{
    public string Aggregate(IReadOnlyList<DiveLog> dives)
        => getAggregateProperties(dives) is { Length: > 0 } values && getAggregateValue(values) is { } value
            ? formatAggregate(value)
            : LocalizeHelper.Get("dive_computer/not_applicable_abbreviation");
}
