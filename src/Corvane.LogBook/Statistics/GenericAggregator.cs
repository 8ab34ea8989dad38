using Corvane.Dives;

namespace Corvane.LogBook.Statistics;

/// <summary>Takes a value from each dive that has one, makes one of them all, and writes it as the diver reads it.</summary>
internal sealed class GenericAggregator<T>(
    Func<IReadOnlyList<DiveLog>, T[]> getAggregateProperties, Func<T[], T> getAggregateValue, Func<T, string> formatAggregate) : IDiveLogAggregator
{
    public string Aggregate(IReadOnlyList<DiveLog> dives)
        => getAggregateProperties(dives) is { Length: > 0 } values && getAggregateValue(values) is { } value
            ? formatAggregate(value)
            : LocalizeHelper.Get("dive_computer/not_applicable_abbreviation");
}
