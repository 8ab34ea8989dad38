using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>Raw logs as they lie in the file, and by dive key the details that there are.</summary>
public readonly record struct StoredDives(IReadOnlyList<log_data> Rows, IReadOnlyDictionary<string, DiveLogDetails> Details);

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

    internal void Add(DecodedDives others)
    {
        Dives.AddRange(others.Dives);
        FailedIds.AddRange(others.FailedIds);
        ChangedRows.AddRange(others.ChangedRows);
        ChangedDetails.AddRange(others.ChangedDetails);
    }
}
