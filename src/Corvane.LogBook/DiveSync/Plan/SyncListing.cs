using Corvane.Dives;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveSync;

/// <summary>What one side has, as sync compares it.</summary>
internal record SyncListing
{
    public IReadOnlyList<LogDataSyncItem> RawLogs { get; init; } = [];
    public IReadOnlyList<SyncV3Metadata> DiveLogs { get; init; } = [];
    public IReadOnlyList<SyncV3Metadata> Details { get; init; } = [];
    public IReadOnlyList<SyncV3Metadata> Deletes { get; init; } = [];
}

/// <summary>What the log book has.</summary>
internal sealed record LocalListing : SyncListing
{
    /// <summary>All dives by their ids, also those that are never synced.</summary>
    public IReadOnlyDictionary<string, DiveLog> Dives { get; init; } = new Dictionary<string, DiveLog>();
}

/// <summary>What the cloud has, with the tokens for the next upload of each kind.</summary>
internal sealed record CloudListing : SyncListing
{
    public string? DiveLogToken { get; init; }
    public string? DetailsToken { get; init; }
    public string? DeleteToken { get; init; }
}
