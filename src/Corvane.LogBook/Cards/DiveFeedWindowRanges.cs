namespace Corvane.LogBook.Cards;

/// <summary>The limits for each kind of period.</summary>
internal sealed record DiveFeedWindowRanges(FeedWindowRange WeekWindow, FeedWindowRange MonthWindow, FeedWindowRange YearWindow);
