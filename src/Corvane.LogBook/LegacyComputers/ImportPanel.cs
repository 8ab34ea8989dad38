namespace Corvane.LogBook.LegacyComputers;

/// <summary>What the desktop's window for older dive computers shows.</summary>
public enum ImportPanel
{
    /// <summary>How to find another dive computer.</summary>
    Add,

    /// <summary>One that is known.</summary>
    Selected,

    /// <summary>A connection is coming about.</summary>
    Scanning,

    Connected,
}
