namespace Corvane.LogBook.Statistics;

/// <summary>One statistic for every column.</summary>
/// <param name="Cells">Display texts.</param>
public sealed record StatisticRowModel(string PrimaryKey, string StatisticName, IReadOnlyList<string> Cells);
