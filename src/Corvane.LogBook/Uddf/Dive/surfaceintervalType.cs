namespace Corvane.LogBook.Uddf;

/// <summary>The time since the last dive. Only one of the two elements is there.</summary>
internal sealed class surfaceintervalType
{
    /// <summary>An empty text, which marks a first dive.</summary>
    public string? infinity { get; set; }

    /// <summary>Seconds.</summary>
    public string? passedtime { get; set; }
}
