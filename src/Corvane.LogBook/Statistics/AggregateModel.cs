namespace Corvane.LogBook.Statistics;

/// <summary>One statistic: what is taken from every dive, and what is made of it.</summary>
internal sealed record AggregateModel(string PrimaryKey, string DisplayName, IDiveLogAggregator Aggregator)
{
    public AggregateModel(NumericProperty property, NumericFunction function, string displayName)
        : this($"{property}{function}", displayName, DiveLogAggregatorFactory.GetNumeric(property, function))
    {
    }

    public AggregateModel(TextProperty property, TextFunction function, string displayName)
        : this($"{property}{function}", displayName, DiveLogAggregatorFactory.GetText(property, function))
    {
    }
}
