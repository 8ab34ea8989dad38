namespace Corvane.LogBook.Support;

/// <summary>What a command works with is not there. The message says what.</summary>
internal sealed class UnavailableException(string message) : Exception(message);
