namespace Corvane.LogBook.Cards;

/// <summary>The figures above the cards. The titles are plain texts; the times have colour tags.</summary>
public sealed record LifetimeStatsCardViewModel(
    string MainTitle, string MainTotalDives, string MainTotalUnderWaterTime, string RecentTitle, string RecentTotalDives, string RecentTotalUnderWaterTime);
