namespace Corvane.SyncFramework;

/// <summary>How far an operation of a pipeline has come.</summary>
/// <param name="EventId">The mark of the operation, such as <see cref="BehaviourGetAttribute"/>.</param>
/// <param name="CurrentProgress">How many steps are done.</param>
/// <param name="Items">The records of the operation, or their ids; none when nobody knows them yet.</param>
public readonly record struct OrreryPipelineEvent(
    Type? TypeSubject, Type EventId, ProgressType ProgressType, int CurrentProgress, int TotalProgress, IReadOnlyList<object>? Items) : IEvent;
