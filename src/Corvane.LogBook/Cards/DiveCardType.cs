namespace Corvane.LogBook.Cards;

/// <summary>The layouts of a dive's card. They are stored by their numbers.</summary>
public enum DiveCardType
{
    Graph = 0,
    Small = 1,
    Medium = 2,
}
