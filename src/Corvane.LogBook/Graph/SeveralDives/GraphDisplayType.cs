namespace Corvane.LogBook.Graph;

/// <summary>How several dives share one graph.</summary>
public enum GraphDisplayType
{
    /// <summary>All from the same start, one over the other.</summary>
    Standard = 0,

    /// <summary>One after the other.</summary>
    Sequential = 1,

    /// <summary>Their maximum, average and minimum in place of the dives.</summary>
    Range = 2,
}
