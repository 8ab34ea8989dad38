namespace Corvane.TestKit;

/// <summary>What an installation of a trial can be told to do.</summary>
internal enum TrialWork
{
    Open,
    Close,
    Edit,
    SetStart,
    Delete,
    TakeIn,
    LearnTime,
    Sync,

    /// <summary>Write what waits, and say what the log book has.</summary>
    Look,
}
