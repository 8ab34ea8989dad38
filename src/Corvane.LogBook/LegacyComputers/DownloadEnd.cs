namespace Corvane.LogBook.LegacyComputers;

/// <summary>How a download from an older dive computer has ended.</summary>
/// <param name="Count">Dives that are in the log book now, or files with diagnostics.</param>
/// <param name="IsComplete">All that was asked for has come.</param>
/// <param name="Message">What the diver is to be told; none when an error of the connector has told it already.</param>
public sealed record DownloadEnd(int Count, bool IsComplete, string? Message);
