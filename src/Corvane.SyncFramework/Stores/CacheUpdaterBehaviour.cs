namespace Corvane.SyncFramework;

/// <summary>The last step of a store's pipeline: the cache gets what the others have read and stored.</summary>
public sealed class CacheUpdaterBehaviour(OrreryCache cache) : IBehaviour
{
    [BehaviourCommit]
    public Task CommitAsync(CrudContext context, PipeContext messages) => cache.CommitAsync(context.SubjectType, context.Items);

    [BehaviourGet]
    public async Task GetAsync(CrudContext context, PipeContext messages)
    {
        // What came from the cache gets no younger by that.
        if (CacheFetchBehaviour.IsPlain(context))
            await cache.CommitAsync(context.SubjectType, [.. context.Items.Where(item => context.Ids?.Contains(OrreryId.Value(item)) != false)]);
    }

    [BehaviourDelete]
    public Task DeleteAsync(CrudContext context, PipeContext messages) => cache.DeleteAsync(context.SubjectType, context.Ids!);
}
