namespace Corvane.LogBook.Cards;

/// <summary>A message of the maker, which may lead somewhere.</summary>
public sealed record NewsCardViewModel(string Body, Action? OnClick = null) : ICardData;
