namespace Corvane.LogBook.Exchange;

/// <summary>What an import of several files brought. What was imported before a cancellation stays.</summary>
internal sealed record FileImportReport(
    IReadOnlyList<string> DiveIds, IReadOnlyList<(string Path, Exception Error)> Failures, int TotalFiles, bool IsCancelled);
