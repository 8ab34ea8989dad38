using Corvane.Dives;

namespace Corvane.LogBook.Cards;

/// <summary>The texts of the cards with figures.</summary>
public static class StatsCardFactory
{
    /// <summary>While a filter hides dives, each figure stands before that of all dives: "12/340".</summary>
    public static LifetimeStatsCardViewModel BuildLifetimeStatsCardViewModel(LifetimeStatsCardData data, string filterText)
    {
        var suffix = filterText.Length > 0 ? $" for '{filterText}'" : "";
        var (recent, allRecent) = (data.RecentLogs, data.UnfilteredRecentLogs);
        return new(
            LocalizeHelper.Get("dive_list/lifetime_dives") + suffix,
            Count(data.MainLogs, data.UnfilteredMainLogs),
            Time(data.MainLogs, data.UnfilteredMainLogs),
            LocalizeHelper.Format("dive_list/f_last_days_dives_0", LifetimeStatsCardData.RecentLogsDays) + suffix,
            Count(recent, allRecent),
            Time(recent, allRecent));
    }

    private static string Count(IReadOnlyList<DiveLog> dives, IReadOnlyList<DiveLog> all)
        => dives.Count < all.Count ? $"{dives.Count}/{all.Count}" : $"{dives.Count}";

    private static string Time(IReadOnlyList<DiveLog> dives, IReadOnlyList<DiveLog> all)
        => dives.Count < all.Count ? $"{Total(dives)}/{Total(all)}" : Total(dives);

    private static string Total(IReadOnlyList<DiveLog> dives)
        => UnitFormatter.FriendlyTimeFromSecondsWithUIStandards(dives.Sum(dive => (long)dive.DiveLogFooter.DiveTimeInSeconds));
}
