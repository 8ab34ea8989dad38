namespace Corvane.LogBook.Store;

/// <summary>What changed in the dive cache, which has the dives as they are now.</summary>
public sealed class InvalidateEvent(IReadOnlyList<string> ids, DiveOrigin? origin = null, bool invalidateAll = false) : EventArgs
{
    /// <summary>Dives that have come, changed or gone.</summary>
    public IReadOnlyList<string> Ids { get; } = ids;

    /// <summary>Those among them that the log book did not have before.</summary>
    public IReadOnlyList<string> NewIds { get; init; } = [];

    /// <summary>
    /// Whence the dives have come, also those that were here already. From the cloud come edits and deletions, too. None for what
    /// was done in this log book.
    /// </summary>
    public DiveOrigin? Origin { get; } = origin;

    /// <summary>Every dive may have changed: a full load has ended.</summary>
    public bool InvalidateAll { get; } = invalidateAll;

    public override string ToString()
        => $"InvalidateEvent: InvalidateAll [{InvalidateAll}] \n" + string.Join('\n', Ids.Select(id => $"ID [{id}]"));
}
