namespace Corvane.LogBook.Cards;

/// <summary>Stands where the filter hides every dive.</summary>
public sealed record NoFilteredDivesMessageCardData(string FilterText, int TotalDives) : ICardData;
