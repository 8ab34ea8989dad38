/*
 * Loads the stored deltas of the records in LocalChangedIds into SendToServerDeltas, where the
 * sending step, which comes later in SyncerController's commit pipeline, picks them up.
 */
namespace Corvane.SyncFramework;

/// <summary>Reads what has changed here.</summary>
public sealed class FetchLocalDeltasBehaviour<TStoreDelta>(IOrreryStore store) : IBehaviour where TStoreDelta : IStoreDelta
{
    [BehaviourCommit]
    public async Task CommitAsync(SyncOpData data, PipeContext messages)
    {
        data.SendToServerDeltas = [.. await SyncDeltaStoreUtil.GetLocalStoredDeltas<TStoreDelta>(store, data.SubjectType, data.LocalChangedIds)];
        messages.AddMessage($"LocalChangedIdsCount[{data.LocalChangedIds.Count}], SentToServerDeltas[{data.SendToServerDeltas.Count}]", code: 0);
    }
}
