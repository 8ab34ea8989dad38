namespace Corvane.LogBook.Cards;

/// <summary>Stands in a log book without dives.</summary>
public sealed record IntroductionCard : ICardData;
