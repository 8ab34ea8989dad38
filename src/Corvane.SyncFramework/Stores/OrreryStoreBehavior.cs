namespace Corvane.SyncFramework;

/// <summary>Does in a store what the pipeline is asked for.</summary>
public sealed class OrreryStoreBehavior(IOrreryStore store) : IBehaviour
{
    [BehaviourCommit]
    public Task CommitAsync(CrudContext context, PipeContext messages) => store.CommitAsync(context.SubjectType, context.Items, [.. context.PropData.Values]);

    [BehaviourGet]
    public async Task GetAsync(CrudContext context, PipeContext messages)
        => context.Items.AddRange((await store.GetAsync(context.SubjectType, context.Ids, [.. context.PropData.Values])).Items);

    [BehaviourDelete]
    public async Task DeleteAsync(CrudContext context, PipeContext messages)
        => context.Items.AddRange((await store.DeleteAsync(context.SubjectType, context.Ids!, [.. context.PropData.Values])).Items);
}
