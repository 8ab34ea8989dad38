namespace Corvane.LogBook.Uddf;

/// <summary>The element for data about a dive that only the program that wrote them understands.</summary>
internal sealed class applicationdataType;
