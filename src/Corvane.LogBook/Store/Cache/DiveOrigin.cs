namespace Corvane.LogBook.Store;

/// <summary>Where dives come from when they arrive in the log book.</summary>
public enum DiveOrigin
{
    DiveComputer,
    File,
    OtherLogBook,
    Cloud,
}
