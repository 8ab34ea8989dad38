using Corvane.Dives;

namespace Corvane.LogBook.Exchange;

/// <summary>What became of an export, however it ended. Files that were written before that stay.</summary>
/// <param name="Dives">All that were to be exported.</param>
internal sealed record ExportReport(IReadOnlyList<DiveLog> Dives)
{
    public List<string> Files { get; } = [];

    /// <summary>The dives in the files.</summary>
    public List<DiveLog> Written { get; } = [];

    public List<(DiveLog Dive, Exception Problem)> Failures { get; } = [];

    /// <summary>Why nothing more was written, if so: the disk is full, for example.</summary>
    public Exception? StoreError { get; set; }

    public bool IsCancelled { get; set; }
}
