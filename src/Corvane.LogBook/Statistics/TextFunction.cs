namespace Corvane.LogBook.Statistics;

/// <summary>What a statistic can make of many texts.</summary>
internal enum TextFunction
{
    Count,
    CountDistinct,
    StringMode,
}
