using Corvane.LogBook.Statistics;

namespace Corvane.App.Statistics;

/// <summary>The figures of one group of dives.</summary>
/// <param name="Cells">Display texts, one for each statistic.</param>
public sealed record StatisticsColumnData(string Heading, int DiveCount, int ReferenceCount, IReadOnlyList<string> Labels, IReadOnlyList<string> Cells)
{
    /// <summary>Whether the diver sees the figures, or has folded them up. New figures are always unfolded.</summary>
    public bool IsExpanded { get; set; } = true;

    /// <summary>
    /// Makes the columns. The first has all dives shown, counted out of the whole log book. The others are counted out of the first.
    /// </summary>
    public static IReadOnlyList<StatisticsColumnData> Of(DiveLogStatisticsWindowModel model)
    {
        var category = model.CategoryModel;
        var labels = model.StatisticsRowModels.Select(row => row.StatisticName).ToList();
        return
        [
            .. category.ColumnHeaders.Select((heading, i) => new StatisticsColumnData(
                i == 0 ? LocalizeHelper.Get(heading) : heading,
                category.DiveLogsByCategory[i].Count,
                i == 0 ? model.UnfilteredDiveLogCount : model.DiveLogs.Count,
                labels,
                [.. model.StatisticsRowModels.Select(row => row.Cells[i])])),
        ];
    }
}
