namespace Corvane.LogBook.Cards;

/// <summary>The dives of a year, a month or a week.</summary>
/// <param name="PeriodValue">The year, or the month from 1 to 12.</param>
/// <param name="PeriodDifference">0 for the present period, -1 for the one before.</param>
public sealed record PeriodStatsCardData(IReadOnlyList<string> DiveLogIds, PeriodStatsCardData.PeriodTypes PeriodType, int PeriodValue, int PeriodDifference) : ICardData
{
    public enum PeriodTypes
    {
        YEAR = 0,
        MONTH = 1,
        WEEK = 2,
    }
}
