namespace Corvane.LogBook.Graph;

/// <summary>What a finger does on the graph. A mouse has buttons and a wheel, and needs no choice.</summary>
public enum GraphInteractionType
{
    /// <summary>It reads the values below it.</summary>
    Hover,

    /// <summary>It drags out a stretch of the dive.</summary>
    Selection,

    /// <summary>Reserved for notes on the graph.</summary>
    Markup,
}
