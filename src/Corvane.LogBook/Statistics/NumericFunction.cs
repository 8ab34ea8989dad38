namespace Corvane.LogBook.Statistics;

/// <summary>What a statistic can make of many numbers.</summary>
internal enum NumericFunction
{
    Max,
    Min,
    Average,
    Mode,
    Sum,
}
