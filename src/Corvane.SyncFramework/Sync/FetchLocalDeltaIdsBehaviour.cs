namespace Corvane.SyncFramework;

/// <summary>Finds the records that have changed here.</summary>
public sealed class FetchLocalDeltaIdsBehaviour<TStoreDelta>(IOrreryStore store) : IBehaviour where TStoreDelta : IStoreDelta
{
    [BehaviourCommit, BehaviourGet, PreBatchBehaviour]
    public async Task FetchAsync(SyncOpData data, PipeContext messages)
    {
        data.LocalChangedIds = [.. await SyncDeltaStoreUtil.GetLocalDeltaIds<TStoreDelta>(store, data.SubjectType)];
        data.Ids = [.. data.Ids.Union(data.LocalChangedIds)];
        messages.AddMessage($"Changed here: {data.LocalChangedIds.Count} - {data.LocalChangedIds.ToJson()}", code: 0);
    }
}
