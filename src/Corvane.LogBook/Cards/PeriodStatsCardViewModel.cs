namespace Corvane.LogBook.Cards;

/// <summary>The texts of a card about a period.</summary>
public sealed record PeriodStatsCardViewModel(
    string Title, string Date, string TotalDives, string TotalUnderWaterTime, string AverageDiveTime, string UniqueLocations);
