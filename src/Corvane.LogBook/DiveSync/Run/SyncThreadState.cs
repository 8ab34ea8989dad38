namespace Corvane.LogBook.DiveSync;

/// <summary>How far a run is, as the account's file keeps it.</summary>
internal enum SyncThreadState
{
    Idle,
    Syncing,
    DataUpdate,
    Ui,
}
