namespace Corvane.SyncFramework;

/// <summary>
/// A step of a store's pipeline, before the one that stores: what changes leaves deltas. Who wants records and deltas stored together or
/// not at all runs the request in a transaction.
/// </summary>
/// <param name="getUnixTimeNow">Unix seconds of a deletion.</param>
public sealed class SyncDeltaCommitBehaviour<TStoreDelta>(IOrreryStore store, Func<long> getUnixTimeNow) : IBehaviour where TStoreDelta : IStoreDelta
{
    [BehaviourCommit]
    public async Task CommitAsync(CrudContext context, PipeContext messages)
    {
        var deltas = await SyncDeltaStoreUtil.CreateDeltaFromOriginalStoreItemAsync<TStoreDelta>(store, context.SubjectType, context.Items);
        await SyncDeltaStoreUtil.CommitDeltasAsync<TStoreDelta>(store, deltas);
        messages.AddMessage($"Deltas Updated[{deltas.Count}]", code: 0);
    }

    [BehaviourDelete]
    public async Task DeleteAsync(CrudContext context, PipeContext messages)
    {
        context.Items.AddRange((await store.GetAsync(context.SubjectType, context.Ids)).Items);
        await SyncDeltaStoreUtil.DeleteAsync<TStoreDelta>(store, context.SubjectType, context.Ids!, getUnixTimeNow());
    }
}
