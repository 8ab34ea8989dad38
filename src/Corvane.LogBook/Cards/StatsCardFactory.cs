/*
 * Turns the figures of dives into texts for two kinds of cards. The lifetime card gets its dives
 * in the data and compares the filtered ones with all; the period card has only ids and fetches
 * its dives from the local cache. Times are added up as long values here and formatted by
 * UnitFormatter. The title of a period depends on its kind and on how far back it lies.
 */
using System.Globalization;
using Corvane.Dives;
using Corvane.LogBook.Store;
using static Corvane.LogBook.Cards.PeriodStatsCardData;

namespace Corvane.LogBook.Cards;

/// <summary>The texts of the cards with figures.</summary>
public static class StatsCardFactory
{
    /// <summary>While a filter hides dives, each figure stands before that of all dives: "12/340".</summary>
    public static LifetimeStatsCardViewModel BuildLifetimeStatsCardViewModel(LifetimeStatsCardData data, string filterText)
    {
        var suffix = filterText.Length > 0 ? $" for '{filterText}'" : "";
        // Both properties filter their list anew at each access, so they are read once and used
        // for count and time alike.
        var (recent, allRecent) = (data.RecentLogs, data.UnfilteredRecentLogs);
        return new(
            LocalizeHelper.Get("dive_list/lifetime_dives") + suffix,
            Count(data.MainLogs, data.UnfilteredMainLogs),
            Time(data.MainLogs, data.UnfilteredMainLogs),
            LocalizeHelper.Format("dive_list/f_last_days_dives_0", LifetimeStatsCardData.RecentLogsDays) + suffix,
            Count(recent, allRecent),
            Time(recent, allRecent));
    }

    /// <summary>A dive that the log book has no more still counts, but has no time and no place.</summary>
    public static PeriodStatsCardViewModel BuildStatsCardViewModel(PeriodStatsCardData data, ILocalCache localCache)
    {
        var dives = localCache.GetDiveLogsByIds(data.DiveLogIds);
        // OfType drops dives without a known duration, so they do not pull the average down: 1800
        // s, 2400 s and one unknown give 4200 / 2 = 2100 s. The division drops fractions of a
        // second, and an empty list gives 0 instead of a division by zero.
        long[] times = [.. dives.Select(ToldValues.Duration).OfType<int>()];
        // Names are compared exactly, so two spellings of a place count as two.
        var locations = dives.Select(DivePlace.LocationOf).Where(location => !string.IsNullOrEmpty(location)).Distinct();
        return new(
            GetTitleStringByPeriod(data.PeriodType, data.PeriodValue, data.PeriodDifference),
            GetPeriodValueString(data.PeriodType, data.PeriodValue),
            $"{data.DiveLogIds.Count}",
            UnitFormatter.GetFormattedTimeString(times.Sum()),
            UnitFormatter.GetFormattedTimeString(times.Length == 0 ? 0 : times.Sum() / times.Length),
            $"{locations.Count()}");
    }

    /// <summary>
    /// The arms with -1 must stand before those with a discard, which take the remaining
    /// differences. A month with difference 0 or -5 is thus titled by its name, and a year by its
    /// number.
    /// </summary>
    public static string GetTitleStringByPeriod(PeriodTypes periodType, int periodValue, int periodDifference) => (periodType, periodDifference) switch
    {
        (PeriodTypes.WEEK, -1) => LocalizeHelper.Get("dive_list/last_week_dives"),
        (PeriodTypes.WEEK, 0) => LocalizeHelper.Get("dive_list/your_dives_this_week"),
        (PeriodTypes.WEEK, _) => LocalizeHelper.Get("dive_list/weekly_summary"),
        (PeriodTypes.MONTH, -1) => LocalizeHelper.Get("dive_list/last_month_dives"),
        (PeriodTypes.MONTH, _) => LocalizeHelper.Format("dive_list/f_month_diving_0", GetPeriodValueString(periodType, periodValue)),
        (PeriodTypes.YEAR, -1) => LocalizeHelper.Get("dive_list/last_year_in_depth"),
        (PeriodTypes.YEAR, _) => LocalizeHelper.Format("dive_list/f_dives_in_0", GetPeriodValueString(periodType, periodValue)),
        _ => "UNKNOWN",
    };

    /// <summary>
    /// The month has to be a valid month number, as GetMonthName throws outside its range. A week
    /// has no value to show.
    /// </summary>
    public static string GetPeriodValueString(PeriodTypes periodType, int periodValue) => periodType switch
    {
        PeriodTypes.YEAR => periodValue.ToString(CultureInfo.InvariantCulture),
        PeriodTypes.MONTH => CultureInfo.CurrentCulture.DateTimeFormat.GetMonthName(periodValue),
        PeriodTypes.WEEK => "",
        _ => "UNKNOWN",
    };

    /// <summary>
    /// Only the counts are compared: 12 of 340 gives "12/340", while 340 of 340 gives "340", even
    /// with a filter set.
    /// </summary>
    private static string Count(IReadOnlyList<DiveLog> dives, IReadOnlyList<DiveLog> all)
        => dives.Count < all.Count ? $"{dives.Count}/{all.Count}" : $"{dives.Count}";

    private static string Time(IReadOnlyList<DiveLog> dives, IReadOnlyList<DiveLog> all)
        => dives.Count < all.Count ? $"{Total(dives)}/{Total(all)}" : Total(dives);

    /// <summary>
    /// The cast makes the sum a long, so many dives cannot overflow an int.
    /// </summary>
    private static string Total(IReadOnlyList<DiveLog> dives)
        => UnitFormatter.FriendlyTimeFromSecondsWithUIStandards(dives.Sum(dive => (long)dive.DiveLogFooter.DiveTimeInSeconds));
}
