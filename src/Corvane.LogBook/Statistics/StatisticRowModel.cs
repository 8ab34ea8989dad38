namespace Corvane.LogBook.Statistics;

/// <summary>A row with one statistic, which has a cell for every group of dives.</summary>
/// <param name="Cells">Display texts.</param>
public sealed record StatisticRowModel(string PrimaryKey, string StatisticName, IReadOnlyList<string> Cells);
