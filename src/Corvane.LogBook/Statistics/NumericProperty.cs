namespace Corvane.LogBook.Statistics;

/// <summary>What a statistic can take from a dive as a number.</summary>
internal enum NumericProperty
{
    MaxDepth,
    DiveLength,
    SacRate,
}
