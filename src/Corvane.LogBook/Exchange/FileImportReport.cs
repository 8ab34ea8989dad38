using Corvane.LogBook.Store;

namespace Corvane.LogBook.Exchange;

/// <summary>The result of an import of files or of another log book. If it ended early, the dives until then stay.</summary>
internal sealed record FileImportReport
{
    /// <summary>All dives that were read, whether the log book had them or not.</summary>
    public IReadOnlyList<string> DiveIds { get; init; } = [];

    public int NewDives { get; init; }

    public IReadOnlyList<(string Path, Exception Error)> Failures { get; init; } = [];

    /// <summary>File names of logs that were imported from another log book, but whose dives cannot be shown.</summary>
    public IReadOnlyList<string> UnreadableLogs { get; init; } = [];

    /// <inheritdoc cref="LogImport{T}.CutLogs"/>
    public IReadOnlyList<string> CutLogs { get; init; } = [];

    /// <inheritdoc cref="LogImport{T}.StoreError"/>
    public Exception? StoreError { get; init; }

    public bool IsCancelled { get; init; }
}
