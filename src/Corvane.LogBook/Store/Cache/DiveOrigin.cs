namespace Corvane.LogBook.Store;

/// <summary>Whence dives come into the log book.</summary>
public enum DiveOrigin
{
    DiveComputer,
    File,
    OtherLogBook,
    Cloud,
}
