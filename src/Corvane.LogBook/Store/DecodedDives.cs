using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>Raw logs as they lie in the file, and by dive key the details that were found.</summary>
public readonly record struct StoredDives(IReadOnlyList<log_data> Rows, IReadOnlyDictionary<string, DiveLogDetails> Details)
{
    /// <summary>Details to which a damaged index does not lead.</summary>
    public IReadOnlyDictionary<string, DiveLogDetails> Strays { get; init; } = new Dictionary<string, DiveLogDetails>();
}

/// <summary>Stored dives in memory, without their samples.</summary>
internal sealed class DecodedDives
{
    /// <summary>One for every raw log; a placeholder for each that cannot be decoded.</summary>
    public List<DiveLog> Dives { get; } = [];

    public List<string> FailedIds { get; } = [];

    /// <summary>Brought up to date; they have to be written.</summary>
    public List<log_data> ChangedRows { get; } = [];

    /// <summary>Brought up to date; they have to be written.</summary>
    public List<DiveLogDetails> ChangedDetails { get; } = [];

    /// <summary>Dives about which something has to be written.</summary>
    public IReadOnlyList<string> OutdatedIds => [.. ChangedRows.Select(row => row.log_id)
        .Union(ChangedDetails.Select(details => details.DiveID)).Union(Dives.Where(dive => dive.AreNotesLocked).Select(dive => dive.DiveID))];

    internal void Add(DecodedDives others)
    {
        Dives.AddRange(others.Dives);
        FailedIds.AddRange(others.FailedIds);
        ChangedRows.AddRange(others.ChangedRows);
        ChangedDetails.AddRange(others.ChangedDetails);
    }
}
