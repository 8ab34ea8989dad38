namespace Corvane.LogBook.Graph;

/// <summary>A text that belongs to a moment of the dive.</summary>
public readonly record struct MessagePoint(float TimePoint, string Message);
