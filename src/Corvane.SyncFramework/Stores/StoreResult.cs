namespace Corvane.SyncFramework;

/// <summary>What a store has done, for its caller and for everybody who follows the store.</summary>
public sealed record StoreResult(ActionType ActionType, Type? TypeSubject, IReadOnlyList<object> Items) : IEvent
{
    // None where the store doesn't tell them apart.
    public IReadOnlyList<object>? Added { get; init; }
    public IReadOnlyList<object>? Updated { get; init; }
    public IReadOnlyList<object>? Deleted { get; init; }

    /// <summary>The ids of the records, in their order.</summary>
    public IReadOnlyList<string> NIds => [.. Items.Select(OrreryId.Value)];

    public IReadOnlyList<T> ItemsAs<T>() => [.. Items.Cast<T>()];
}
