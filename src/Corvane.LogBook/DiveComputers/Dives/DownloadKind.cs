namespace Corvane.LogBook.DiveComputers;

/// <summary>How a diver gets the dives of a dive computer.</summary>
public enum DownloadKind
{
    /// <summary>The new ones at once.</summary>
    NewDives,

    /// <summary>All that it holds: it cannot hand out single dives.</summary>
    WholeMemory,

    /// <summary>Those that the diver chooses from its list, which has to be fetched first.</summary>
    ChosenDives,
}
