namespace Corvane.LogBook.Store;

/// <summary>What a load of dives brought, and which dives it could not read.</summary>
public sealed class LoadDivesReport
{
    public int DiveLogCount { get; set; }
    public int FailedCount { get; set; }
    public IReadOnlyList<string> DiveLogIds { get; set; } = [];
    public IReadOnlyList<string> FailedIds { get; set; } = [];

    /// <summary>Dives about which something was worked out that is still to be stored. A load itself writes nothing, since the file may be damaged.</summary>
    public IReadOnlyList<string> OutdatedIds { get; set; } = [];

    public int Code { get; set; }
    public Exception? Exception { get; set; }
}
