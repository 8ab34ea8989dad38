namespace Corvane.LogBook.Statistics;

/// <summary>The statistics where every group says by itself how many dives it has.</summary>
public class MobileStatisticRowsFactory : IStatisticRowsFactory
{
    /// <summary>On all processors, so that the figures keep up with the diver's typing.</summary>
    public IReadOnlyList<StatisticRowModel> CreateDefaultRows(CategoryModel category)
        => [.. GetAggregates().ToList().AsParallel().AsOrdered().Select(aggregate => StatisticsRowModelFactory.CreateRow(category.DiveLogsByCategory, aggregate))];

    private protected virtual IEnumerable<AggregateModel> GetAggregates() =>
    [
        new("Numeric", "DiveLength", "Sum", LocalizeHelper.Get("dive_list/total_underwater_time")),
        new("Numeric", "MaxDepth", "Max", LocalizeHelper.Get("dive_list/deepest_dive")),
        new("Numeric", "MaxDepth", "Average", LocalizeHelper.Get("dive_details/average_max_depth")),
        new("Numeric", "DiveLength", "Max", LocalizeHelper.Get("dive_list/longest_dive")),
        new("Numeric", "DiveLength", "Average", LocalizeHelper.Get("dive_details/average_dive_time")),
        new("String", "Location", "StringMode", LocalizeHelper.Get("dive_list/most_visited_location")),
        new("String", "Location", "CountDistinct", LocalizeHelper.Get("dive_list/unique_locations")),
        new("String", "Site", "StringMode", LocalizeHelper.Get("dive_list/most_visited_site")),
        new("String", "Site", "CountDistinct", LocalizeHelper.Get("dive_list/unique_sites")),
    ];
}
