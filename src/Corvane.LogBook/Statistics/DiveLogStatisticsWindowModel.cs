using Corvane.Dives;

namespace Corvane.LogBook.Statistics;

/// <summary>All that a view of the statistics shows.</summary>
/// <param name="DiveLogs">The dives that the figures are about.</param>
/// <param name="UnfilteredDiveLogCount">How many dives the log book has.</param>
public sealed record DiveLogStatisticsWindowModel(
    IReadOnlyList<DiveLog> DiveLogs, int UnfilteredDiveLogCount, CategoryModel CategoryModel, IReadOnlyList<StatisticRowModel> StatisticsRowModels);
