namespace Corvane.LogBook.DiveComputers;

/// <summary>What is being done with a dive on a dive computer.</summary>
public enum DiveProgress
{
    None,
    Waiting,
    Downloading,

    /// <summary>It has come into the log book since the list was opened.</summary>
    Arrived,
}
