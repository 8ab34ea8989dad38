namespace Corvane.SyncFramework;

/// <summary>How an operation of a pipeline ended.</summary>
/// <param name="Context">As the steps have left it.</param>
public sealed record PipelineResponse(IContext Context, IReadOnlyList<Message> Messages)
{
    public PropData PropData => Context.PropData;

    public T ContextAs<T>() where T : IContext => (T)Context;
}
