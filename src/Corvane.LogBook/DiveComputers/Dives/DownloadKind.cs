namespace Corvane.LogBook.DiveComputers;

/// <summary>How a diver gets the dives of a dive computer.</summary>
public enum DownloadKind
{
    /// <summary>All dives that the log book lacks, without a choice.</summary>
    NewDives,

    /// <summary>All that it holds: it cannot hand out single dives.</summary>
    WholeMemory,

    /// <summary>Those that the diver chooses from its list, which has to be fetched first.</summary>
    ChosenDives,
}
