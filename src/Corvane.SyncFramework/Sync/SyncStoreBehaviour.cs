namespace Corvane.SyncFramework;

/// <summary>
/// Brings the records here to what the cloud has answered. The diver may have edited them while their deltas were on the line: in one
/// transaction both are read anew, what is newer stays, and of the deltas only what was sent goes.
/// </summary>
public sealed class SyncStoreBehaviour<TStoreDelta>(ITransactionalStore store) : IBehaviour where TStoreDelta : IStoreDelta
{
    [BehaviourCommit, BehaviourGet]
    public async Task CommitAsync(SyncOpData data, PipeContext messages)
    {
        string[] ids = [.. data.SendToServerDeltas.Concat(data.RemoteDeltas).Select(delta => delta.NId).Distinct()];
        if (ids.Length == 0) return;
        await store.RunInTransaction(async file =>
        {
            var records = (await SyncDeltaStoreUtil.GetLocalSyncableObjects(file, data.SubjectType, ids)).ToDictionary(OrreryId.Value);
            var waiting = (await SyncDeltaStoreUtil.GetLocalStoredDeltas<TStoreDelta>(file, data.SubjectType, ids)).ToDictionary(delta => delta.NId);
            foreach (var sent in data.SendToServerDeltas)
            {
                if (waiting.TryGetValue(sent.NId, out var delta)) DeltaLib.RemoveSent(delta, sent);
            }

            var (changed, deleted) = (new Dictionary<string, ISyncableObject>(), new List<string>());
            foreach (var returned in data.RemoteDeltas)
            {
                var (record, delta) = (records.GetValueOrDefault(returned.NId), waiting.GetValueOrDefault(returned.NId));
                if (!ReturnedDelta.IsOfDeleted(returned, record, delta))
                {
                    record ??= (ISyncableObject)Activator.CreateInstance(data.SubjectType)!;
                    ReturnedDelta.ApplyTo(record, returned, delta);
                    changed[returned.NId] = records[returned.NId] = record;
                }
                else if (record is not null)
                {
                    deleted.Add(returned.NId);
                    delta?.Updates.Clear();
                }
            }

            data.Items = [.. changed.Values];
            await file.CommitAsync(data.SubjectType, data.Items);
            await file.DeleteAsync(data.SubjectType, deleted);
            var isDone = waiting.Values.ToLookup(delta => delta.Updates.Count == 0);
            await SyncDeltaStoreUtil.CommitDeltasAsync<TStoreDelta>(file, [.. isDone[false]]);
            await file.DeleteAsync(typeof(TStoreDelta), [.. isDone[true].Select(delta => delta.Id)]);
        });
        messages.AddMessage($"Stored {data.Items.Count}", code: 0);
    }

    /// <summary>A record that was edited here meanwhile stays until the cloud knows of the edit and says which of the two is later.</summary>
    [BehaviourDelete]
    public Task DeleteAsync(SyncOpData data, PipeContext messages) => store.RunInTransaction(async file =>
    {
        var edited = (await SyncDeltaStoreUtil.GetLocalStoredDeltas<TStoreDelta>(file, data.SubjectType, data.Ids)).Select(delta => delta.NId).ToHashSet();
        data.RemoteDeletedIds.RemoveAll(edited.Contains);
        await file.DeleteAsync(data.SubjectType, [.. data.Ids.Except(edited)]);
    });
}
