namespace Corvane.LogBook.Store;

/// <summary>What became of <see cref="CloudChanges"/>.</summary>
internal sealed record TakenIn
{
    /// <summary>Dives that are different now.</summary>
    public IReadOnlyList<string> ChangedIds { get; init; } = [];

    /// <summary>Changed dives that the log book did not have before.</summary>
    public IReadOnlyList<string> NewIds { get; init; } = [];

    public IReadOnlyList<string> DeletedIds { get; init; } = [];

    /// <summary>Copies that are gone, each with the dive that has taken its place.</summary>
    public IReadOnlyDictionary<string, string> Replaced { get; init; } = InvalidateEvent.NoneReplaced;

    /// <summary>The deletions of those copies.</summary>
    public IReadOnlyList<SyncV3Metadata> DeletionsToSend { get; init; } = [];

    /// <summary>Logs that are better than the cloud's, or have got a time that it has to know.</summary>
    public IReadOnlyList<LogDataSyncItem> LogsToSend { get; init; } = [];

    /// <summary>The records of details that say something the cloud lacks.</summary>
    public IReadOnlyList<SyncV3Metadata> DetailsToSend { get; init; } = [];

    /// <summary>What has happened to each text that both sides had.</summary>
    public IReadOnlyList<string> MergeReports { get; init; } = [];

    /// <summary>What could not be read or merged, and was left out.</summary>
    public IReadOnlyList<(string DiveId, Exception Error)> Failures { get; init; } = [];
}
