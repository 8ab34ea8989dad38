/*
 * Checks how dives are sorted and then cut into windows for the feed. CalculateGroups is tried on
 * plain letters first, to show the rules for small groups and for the number of windows;
 * GetFeedWindowRanges then applies weeks, months and years to real dates. The dates are given
 * newest first, and a group's first and last date go by position in it, not by age.
 */
using System.Globalization;
using Corvane.Dives;
using Corvane.LogBook.Cards;
using Corvane.TestKit;
using static Corvane.Foundation.SettingDefinitions;

namespace Corvane.LogBook.Tests.Cards;

public sealed class DiveGroupsTests
{
    [Theory]
    [InlineData(SORT_SETTINGS.Number_ASC, "2 9 10")]
    [InlineData(SORT_SETTINGS.Number_DESC, "10 9 2")]
    [InlineData(SORT_SETTINGS.Depth_ASC, "10 9 2")]
    [InlineData(SORT_SETTINGS.DiveLength_DESC, "9 2 10")]
    [InlineData(SORT_SETTINGS.DiveComputer_ASC, "9 10 2")]
    [InlineData(SORT_SETTINGS.Location_ASC, "10 9 2")]
    public void Dives_are_sorted_by_numbers_and_else_by_date(SORT_SETTINGS order, string expected)
    {
        var dives = DivingLife.Of(10).Where(dive => dive.DiveLogHeader.DiveNumber is 2 or 9 or 10).ToList();
        // The values go to dives 2, 9 and 10 in that order. Depth must compare as a number: 20
        // comes before 100.5, which text order would turn round, and "deep", which is no number,
        // comes before both.
        foreach (var (dive, depth, length, computer) in dives.Zip(["100.5", "20", "deep"], [20, 30, 10]).Zip(["C", "A", "B"], (dive, computer) => (dive.First, dive.Second, dive.Third, computer)))
            (dive.DiveLogDetails.Depth, dive.DiveLogFooter.DiveTimeInSeconds, dive.DiveLogDetails.SerialNumber) = (depth, length, computer);
        Assert.Equal(expected, string.Join(' ', DiveLogListSorting.Sort(dives, order).Select(dive => dive.DiveLogHeader.DiveNumber)));
    }

    [Theory]
    [InlineData("a bbb c", 2, -1, "bbba c")]
    [InlineData("a bbb c", 1, 2, "a bbb")]
    [InlineData("a bbb c", 2, 0, "")]
    [InlineData("aa b c dd", 2, -1, "aa ddcb")]
    public void A_small_group_joins_the_window_after_it(string items, int minimum, int total, string expected)
    {
        // The letters are the items and the blanks only show the groups. With a minimum of 2, "aa
        // b c dd" ends as "aa ddcb": c joins dd, then b joins them, each placed behind. A last
        // small group has no window after it and stays alone. A total of -1 sets no limit, 0 gives
        // no windows.
        var windows = FeedListRangeTools.CalculateGroups([.. items.Replace(" ", "", StringComparison.Ordinal)], new(total, minimum), item => item);
        Assert.Equal(expected, string.Join(' ', windows.Select(window => string.Concat(window))));
    }

    [Fact]
    public void Each_dive_stands_in_one_period()
    {
        // Dates are also formatted under this culture; another one may count years by a different
        // calendar.
        CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;
        var dives = new[] { "2024-12-31", "2024-12-30", "2024-03-05", "2024-03-04", "2024-01-01", "2023-05-02", "2023-05-01" }.Select(On).ToList();
        // A key is the year followed by the month or week without padding. 30 December 2024 falls
        // in week 53 of its own year, not in week 1 of the next, so a week does not reach across
        // New Year.
        Assert.Equal((20243, 20241, 202453), (DiveLogGroupTools.GroupFunctionMonth(dives[2]), DiveLogGroupTools.GroupFunctionWeek(dives[4]), DiveLogGroupTools.GroupFunctionWeek(dives[1])));

        // The one month window takes December, the year window nothing and the weeks the rest,
        // listed ahead of the month. 1 January is alone in its week and joins the next one, of May
        // 2023, at its end; hence that window's last date is later than its first.
        var windows = DiveLogGroupTools.GetFeedWindowRanges(dives, new(WeekWindow: new(-1), MonthWindow: new(1), YearWindow: new(0)));
        Assert.Equal(
            [("2024-03-05", "2024-03-04"), ("2023-05-02", "2024-01-01"), ("2024-12-31", "2024-12-30")],
            windows.Select(DiveLogGroupTools.GetFirstAndLastDateFromGroup).Select(dates => ($"{dates.First:yyyy-MM-dd}", $"{dates.Last:yyyy-MM-dd}")));
    }

    private static DiveLog On(string date)
    {
        var dive = DivingLife.Of(1)[0];
        dive.DiveLogDetails.DiveDate = DateTime.Parse(date, CultureInfo.InvariantCulture);
        return dive;
    }
}
