namespace Corvane.LogBook.Store;

/// <summary>A dive from elsewhere has more samples than <see cref="SampleLimit"/> allows. The message is the key of a text, which the diver reads as the reason.</summary>
internal sealed class DiveTooLongException() : Exception("file/log_too_long");
