using Corvane.LogBook.Statistics;

namespace Corvane.App.Statistics;

/// <summary>The figures of one group of dives.</summary>
/// <param name="Cells">Display texts, one for each statistic.</param>
public sealed record StatisticsColumnData(string Heading, int DiveCount, int ReferenceCount, IReadOnlyList<string> Labels, IReadOnlyList<string> Cells)
{
    /// <summary>The diver can fold a block up, until there are new figures.</summary>
    public bool IsExpanded { get; set; } = true;

    /// <summary>All dives count out of the log book's, a group out of all dives.</summary>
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
