namespace Corvane.LogBook.Uddf;

/// <summary>What a program keeps there for itself.</summary>
internal sealed class applicationdataType;
