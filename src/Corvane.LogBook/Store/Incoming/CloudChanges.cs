using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>What the cloud has sent of some dives. It comes in together, and only as far as it is newer or better than what is stored.</summary>
internal sealed record CloudChanges
{
    /// <summary>When the run began, by the cloud's clock. Details that the cloud lacks something of get no earlier record.</summary>
    public DateTime SyncedAt { get; init; }

    /// <summary>Of all dives that have outlived a deletion.</summary>
    public IReadOnlyDictionary<string, Revival> Revivals { get; init; } = new Dictionary<string, Revival>();

    /// <summary>The dives that this run is going to delete here, each with the time of its deletion.</summary>
    public IReadOnlyDictionary<string, DateTime> Leaving { get; init; } = new Dictionary<string, DateTime>();

    public IReadOnlyList<CloudDive> Dives { get; init; } = [];

    /// <summary>Each with the record under which the cloud has listed it.</summary>
    public IReadOnlyList<(DiveLogDetails Details, SyncV3Metadata Record)> Details { get; init; } = [];

    /// <summary>Dives whose details the cloud has in a state that nobody here can read. Those that they get here stay here.</summary>
    public IReadOnlyCollection<string> UnreadableDetails { get; init; } = [];

    public IReadOnlyList<SyncV3Metadata> Deletions { get; init; } = [];

    /// <summary>Whether the dive goes with this run, as none of these words about it is later than its deletion.</summary>
    /// <param name="modified">When its log was last taken in.</param>
    public bool IsDeletedAfter(string diveId, uint modified, params IEnumerable<DiveLogDetails> details)
        => Leaving.TryGetValue(diveId, out var deleted)
            && details.Select(DiveLogDetailsTimeStampUtil.LatestModifiedChange).Append(DateTimeExtensions.FromUnixTime(modified)).Max().RemoveMs() <= deleted.RemoveMs();
}
