using System.Globalization;
using Corvane.Dives;

namespace Corvane.LogBook.Cards;

/// <summary>Cuts a sorted list of dives into periods: years, then months of what is left, then weeks.</summary>
internal static class DiveLogGroupTools
{
    /// <summary>The weeks, then the months, then the years.</summary>
    public static List<List<DiveLog>> GetFeedWindowRanges(IReadOnlyList<DiveLog> sorted, DiveFeedWindowRanges ranges)
    {
        List<DiveLog> rest = [.. sorted];
        var years = FeedListRangeTools.CalculateGroups(rest, ranges.YearWindow, GroupFunctionYear);
        FeedListRangeTools.RemoveItemsFromListByGroups(rest, years);
        var months = FeedListRangeTools.CalculateGroups(rest, ranges.MonthWindow, GroupFunctionMonth);
        FeedListRangeTools.RemoveItemsFromListByGroups(rest, months);
        return [.. FeedListRangeTools.CalculateGroups(rest, ranges.WeekWindow, GroupFunctionWeek), .. months, .. years];
    }

    public static int GroupFunctionYear(DiveLog dive) => dive.DiveLogDetails.DiveDate.Year;

    public static int GroupFunctionMonth(DiveLog dive) => ConcatInt2(GroupFunctionYear(dive), dive.DiveLogDetails.DiveDate.Month);

    /// <summary>The first week is that of 1 January; weeks begin on Monday.</summary>
    public static int GroupFunctionWeek(DiveLog dive) => ConcatInt2(
        GroupFunctionYear(dive), CultureInfo.InvariantCulture.Calendar.GetWeekOfYear(dive.DiveLogDetails.DiveDate, CalendarWeekRule.FirstDay, DayOfWeek.Monday));

    /// <summary>Writes one number behind the other: 2024 and 3 make 20243.</summary>
    public static int ConcatInt2(int x, int y) => y + x * (int)Math.Pow(10, y.ToString(CultureInfo.InvariantCulture).Length);

    public static (DateTime First, DateTime Last) GetFirstAndLastDateFromGroup(IReadOnlyList<DiveLog> window)
        => (window[0].DiveLogDetails.DiveDate, window[^1].DiveLogDetails.DiveDate);
}
