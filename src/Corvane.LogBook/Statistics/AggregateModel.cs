namespace Corvane.LogBook.Statistics;

/// <summary>One statistic: what is taken from every dive, and what is made of it.</summary>
/// <param name="PropertyType">"Numeric" or "String".</param>
internal sealed record AggregateModel(string PropertyType, string PropertyName, string AggregateFunctionName, string DisplayName);
