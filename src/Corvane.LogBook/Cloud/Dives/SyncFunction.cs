namespace Corvane.LogBook.Cloud;

/// <summary>A function of dive sync, and the codes by which support knows what went wrong with it.</summary>
/// <param name="Failed">The call, or the function itself.</param>
/// <param name="Empty">It answered nothing. Without a code that is unreadable too.</param>
/// <param name="Refused">It answered with a message instead.</param>
internal sealed record SyncFunction(string Name, int Failed, int Unreadable, int Empty = 0, int Refused = 0, string FailurePrefix = "");
