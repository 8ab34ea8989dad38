namespace Corvane.LogBook.Statistics;

/// <summary>The statistics of a table. They include the number of dives, which nothing else in a column tells.</summary>
public sealed class DesktopStatisticRowsFactory : MobileStatisticRowsFactory
{
    private protected override IEnumerable<AggregateModel> GetAggregates()
    {
        var aggregates = base.GetAggregates().ToList();
        aggregates.Insert(1, new(TextProperty.DiveLogDetailsId, TextFunction.Count, LocalizeHelper.Get("dive_stats/total_dives")));
        return aggregates;
    }
}
