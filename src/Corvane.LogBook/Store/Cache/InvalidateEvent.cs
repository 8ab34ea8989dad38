namespace Corvane.LogBook.Store;

/// <summary>What changed in the dive cache.</summary>
public sealed class InvalidateEvent(IReadOnlyList<string> ids, InvalidateEvent.ChangeSources changeSource, int numAddedOrDeleted = 0, bool invalidateAll = false) : EventArgs
{
    public enum ChangeSources
    {
        Local = 0,

        /// <summary>The change came from elsewhere: a sync, or a load of the whole log book.</summary>
        Remote = 1,
    }

    public IReadOnlyList<string> Ids { get; } = ids;

    /// <summary>Every dive may have changed: a full load has ended.</summary>
    public bool InvalidateAll { get; } = invalidateAll;

    /// <summary>0 when dives only changed.</summary>
    public int NumAddedOrDeleted { get; } = numAddedOrDeleted;

    public ChangeSources ChangeSource { get; } = changeSource;

    public override string ToString()
        => $"InvalidateEvent: InvalidateAll [{InvalidateAll}] \n" + string.Join('\n', Ids.Select(id => $"ID [{id}]"));
}
