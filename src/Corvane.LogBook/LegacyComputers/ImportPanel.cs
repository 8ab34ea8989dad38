namespace Corvane.LogBook.LegacyComputers;

/// <summary>What the desktop's window for older dive computers shows.</summary>
public enum ImportPanel
{
    /// <summary>Shows how to add a dive computer.</summary>
    Add,

    /// <summary>Shows a known dive computer.</summary>
    Selected,

    /// <summary>Shown while a dive computer is being connected.</summary>
    Scanning,

    Connected,
}
