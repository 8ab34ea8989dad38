namespace Corvane.LogBook.Exchange;

/// <summary>A file was never meant for this application. The message is the key of a text, which the diver reads as the reason.</summary>
internal sealed class UnknownFileException() : Exception("file/unknown_kind");
