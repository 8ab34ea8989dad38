namespace Corvane.LogBook.Cards;

/// <summary>A message from the maker. A click on it may open a page.</summary>
public sealed record NewsCardViewModel(string Body, Action? OnClick = null) : ICardData;
