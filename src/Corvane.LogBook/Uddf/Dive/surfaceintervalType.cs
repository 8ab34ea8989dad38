namespace Corvane.LogBook.Uddf;

/// <summary>One of the two.</summary>
internal sealed class surfaceintervalType
{
    /// <summary>An empty text for a first dive.</summary>
    public string? infinity { get; set; }

    /// <summary>Seconds.</summary>
    public string? passedtime { get; set; }
}
