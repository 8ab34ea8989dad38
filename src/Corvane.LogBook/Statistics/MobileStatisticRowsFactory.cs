/*
 * Lists the statistics and works each of them out for the groups of a category, one row per
 * statistic. The list from GetAggregates, which a derived class can extend, is complete before the
 * work is spread over threads, so only the calculation of rows runs in parallel, and AsOrdered
 * keeps them in the list's order.
 */
namespace Corvane.LogBook.Statistics;

/// <summary>The statistics for a view in which every group already tells how many dives it has.</summary>
public class MobileStatisticRowsFactory : IStatisticRowsFactory
{
    /// <summary>Uses all processors, so that the figures keep up with the diver's typing.</summary>
    public IReadOnlyList<StatisticRowModel> CreateDefaultRows(CategoryModel category)
        => [.. GetAggregates().ToList().AsParallel().AsOrdered().Select(aggregate => StatisticsRowModelFactory.CreateRow(category.DiveLogsByCategory, aggregate))];

    /// <summary>
    /// DesktopStatisticRowsFactory inserts its row at index 1, so it follows whatever stands first
    /// here. Property and function also form the row's PrimaryKey, such as DiveLengthSum, so
    /// listing a pair twice would give two rows the same key.
    /// </summary>
    private protected virtual IEnumerable<AggregateModel> GetAggregates() =>
    [
        new(NumericProperty.DiveLength, NumericFunction.Sum, LocalizeHelper.Get("dive_list/total_underwater_time")),
        new(NumericProperty.MaxDepth, NumericFunction.Max, LocalizeHelper.Get("dive_list/deepest_dive")),
        new(NumericProperty.MaxDepth, NumericFunction.Average, LocalizeHelper.Get("dive_details/average_max_depth")),
        new(NumericProperty.DiveLength, NumericFunction.Max, LocalizeHelper.Get("dive_list/longest_dive")),
        new(NumericProperty.DiveLength, NumericFunction.Average, LocalizeHelper.Get("dive_details/average_dive_time")),
        new(TextProperty.Location, TextFunction.StringMode, LocalizeHelper.Get("dive_list/most_visited_location")),
        new(TextProperty.Location, TextFunction.CountDistinct, LocalizeHelper.Get("dive_list/unique_locations")),
        new(TextProperty.Site, TextFunction.StringMode, LocalizeHelper.Get("dive_list/most_visited_site")),
        new(TextProperty.Site, TextFunction.CountDistinct, LocalizeHelper.Get("dive_list/unique_sites")),
    ];
}
