namespace Corvane.LogBook.Exchange;

/// <summary>What an import of several files brought.</summary>
public sealed record FileImportReport(int TotalFiles)
{
    /// <summary>Every imported dive, in the order of the files. What was imported before a cancellation stays.</summary>
    public List<string> DiveIds { get; } = [];

    /// <summary>The files that brought no dive; without an error when there was none in them.</summary>
    public List<(string Path, Exception? Error)> Failures { get; } = [];

    public bool IsCancelled { get; init; }
}
