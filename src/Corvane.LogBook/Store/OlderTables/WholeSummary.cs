using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>A row with all that the older tables have no column for. It exists only as JSON, in which older installations skip what they don't know.</summary>
internal sealed class WholeSummary : dive_logs
{
    /// <summary>The dive without samples and details.</summary>
    public DiveLog? DiveLog { get; set; }

    /// <summary>The samples lie at times of their own, so the rate is only a mean, for older installations.</summary>
    public bool HasUnevenIntervals { get; set; }
}
