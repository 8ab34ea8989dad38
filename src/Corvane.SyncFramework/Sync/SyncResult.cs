namespace Corvane.SyncFramework;

/// <summary>What a sync has done with the records of a type.</summary>
/// <param name="SyncedAt">Unix seconds: from when on the next sync asks for changes, unless something went wrong.</param>
public sealed record SyncResult(Type ClassType, long SyncedAt)
{
    // Ids of records.
    public IReadOnlyList<string> PushedIds { get; init; } = [];
    public IReadOnlyList<string> DeletedIds { get; init; } = [];
    public IReadOnlyList<string> UpdatedIds { get; init; } = [];

    public IReadOnlyList<Message> PipelineMessages { get; init; } = [];

    public IReadOnlyList<Message> PipelineMessagesWithErrors => [.. PipelineMessages.Where(message => message.Error)];

    /// <summary>Some changes have not come through. The next sync has to begin where this one did.</summary>
    public bool HasError => PipelineMessages.Any(message => message.Error);
}
