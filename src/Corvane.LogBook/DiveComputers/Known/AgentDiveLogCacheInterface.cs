using Corvane.Dives;

namespace Corvane.LogBook.DiveComputers;

/// <summary>The dives in the log book that one dive computer recorded.</summary>
public sealed class AgentDiveLogCacheInterface(Func<long, IReadOnlyList<DiveLog>?> retrieveDiveLogs, long serialNumber)
{
    public event Action? OnDivesAdded;

    /// <summary>None while the log book is being read.</summary>
    public IReadOnlyList<DiveLog>? RetrieveDiveLogs() => retrieveDiveLogs(serialNumber);

    internal void TellOfNewDives() => OnDivesAdded.Raise();
}
