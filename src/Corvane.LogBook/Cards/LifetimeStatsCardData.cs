using Corvane.Dives;

namespace Corvane.LogBook.Cards;

/// <summary>The dives of which the figures above the cards tell: those that pass the filter, and all.</summary>
public sealed record LifetimeStatsCardData(IReadOnlyList<DiveLog> MainLogs, IReadOnlyList<DiveLog> UnfilteredMainLogs, DateTime Now) : ICardData
{
    public const int RecentLogsDays = 30;

    public IReadOnlyList<DiveLog> RecentLogs => [.. MainLogs.Where(IsRecent)];

    public IReadOnlyList<DiveLog> UnfilteredRecentLogs => [.. UnfilteredMainLogs.Where(IsRecent)];

    /// <summary>Dives in the future count as well, as the clock of a dive computer may be ahead.</summary>
    private bool IsRecent(DiveLog dive) => (Now - dive.DiveLogDetails.DiveDate).TotalDays < RecentLogsDays;
}
