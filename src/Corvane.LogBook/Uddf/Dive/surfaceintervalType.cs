namespace Corvane.LogBook.Uddf;

/// <summary>Has one of the two: a time since the last dive, or none for a first dive.</summary>
internal sealed class surfaceintervalType
{
    /// <summary>An empty text for a first dive.</summary>
    public string? infinity { get; set; }

    /// <summary>Seconds.</summary>
    public string? passedtime { get; set; }
}
