namespace Corvane.LogBook.Cards;

/// <summary>The kinds of cards.</summary>
public enum CardDataType
{
    DiveCard = 0,
    PeriodStatsCard = 1,
    LifetimeStatsCard = 2,
    MessageCard = 3,
    NewsCard = 4,
}
