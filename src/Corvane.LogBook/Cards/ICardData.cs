namespace Corvane.LogBook.Cards;

/// <summary>What one card of the list is about.</summary>
public interface ICardData;
