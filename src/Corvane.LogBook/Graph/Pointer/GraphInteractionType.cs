namespace Corvane.LogBook.Graph;

/// <summary>What the pointer does on the graph.</summary>
public enum GraphInteractionType
{
    /// <summary>It reads the values below it.</summary>
    Hover,

    /// <summary>It drags out a stretch of the dive, and its wheel zooms.</summary>
    Selection,

    /// <summary>Reserved for notes on the graph.</summary>
    Markup,
}
