namespace Corvane.LogBook.Store;

/// <summary>What a load of dives brought, and which dives it could not read.</summary>
public sealed class LoadDivesReport
{
    public int DiveLogCount { get; set; }
    public int FailedCount { get; set; }
    public IReadOnlyList<string> DiveLogIds { get; set; } = [];
    public IReadOnlyList<string> FailedIds { get; set; } = [];
    public int Code { get; set; }
    public Exception? Exception { get; set; }
}
