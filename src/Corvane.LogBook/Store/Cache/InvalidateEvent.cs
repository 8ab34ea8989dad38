namespace Corvane.LogBook.Store;

/// <summary>What has changed in the dive cache.</summary>
public sealed class InvalidateEvent(IReadOnlyList<string> ids, DiveOrigin? origin = null, bool invalidateAll = false) : EventArgs
{
    /// <summary>Dives that have arrived, changed or gone.</summary>
    public IReadOnlyList<string> Ids { get; } = ids;

    /// <summary>Those among them that the log book did not have before.</summary>
    public IReadOnlyList<string> NewIds { get; init; } = [];

    /// <summary>
    /// Where the dives came from, including those that the log book had before. The cloud also brings edits and deletions. None when
    /// the diver has changed or deleted dives here.
    /// </summary>
    public DiveOrigin? Origin { get; } = origin;

    /// <summary>Copies that are gone, each with the dive that has taken its place.</summary>
    public IReadOnlyDictionary<string, string> Replaced { get; init; } = NoneReplaced;

    internal static IReadOnlyDictionary<string, string> NoneReplaced { get; } = new Dictionary<string, string>();

    /// <summary>Every dive may have changed: a full load has ended.</summary>
    public bool InvalidateAll { get; } = invalidateAll;

    public override string ToString()
        => $"InvalidateEvent: InvalidateAll [{InvalidateAll}] \n" + string.Join('\n', Ids.Select(id => $"ID [{id}]"));
}
