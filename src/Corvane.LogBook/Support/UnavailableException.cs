namespace Corvane.LogBook.Support;

/// <summary>Something that a command needs is not there. The message says what.</summary>
internal sealed class UnavailableException(string message) : Exception(message);
