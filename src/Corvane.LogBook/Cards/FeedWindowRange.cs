namespace Corvane.LogBook.Cards;

/// <summary>How many windows of one kind there may be, and how many dives make one.</summary>
/// <param name="TotalWindows">Negative for all.</param>
internal sealed record FeedWindowRange(int TotalWindows, int MinimumNumberForValidWindow = 2);
