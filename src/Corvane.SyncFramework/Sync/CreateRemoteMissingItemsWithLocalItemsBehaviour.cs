namespace Corvane.SyncFramework;

/// <summary>Leaves a delta with the whole record for each one that the cloud doesn't have, so that the next commit sends it.</summary>
public sealed class CreateRemoteMissingItemsWithLocalItemsBehaviour<TStoreDelta>(ITransactionalStore store) : IBehaviour where TStoreDelta : IStoreDelta
{
    [BehaviourCommit, PreBatchBehaviour]
    public Task CommitAsync(SyncOpData data, PipeContext messages) => store.RunInTransaction(async file =>
    {
        string[] missing = [.. (await file.GetNIds(data.SubjectType)).Except(data.RemoteChangedIds)];
        if (missing.Length == 0)
        {
            messages.AddMessage($"No missing items found online\nRemoteIds: {data.RemoteChangedIds.Count}", code: 0);
            return;
        }

        var waiting = (await SyncDeltaStoreUtil.GetLocalStoredDeltas<TStoreDelta>(file, data.SubjectType, missing)).ToDictionary(delta => delta.NId);
        var deltas = new List<IStoreDelta>();
        foreach (var record in await SyncDeltaStoreUtil.GetLocalSyncableObjects(file, data.SubjectType, missing))
        {
            var delta = DescribeWhole(record, data.SubjectType);
            if (waiting.TryGetValue(delta.NId, out var former)) DeltaLib.UpdateSourceDelta(delta, former);
            deltas.Add(delta);
        }

        await SyncDeltaStoreUtil.CommitDeltasAsync<TStoreDelta>(file, deltas);
        messages.AddMessage($"Created Deltas {deltas.Count} for Items not found online and missing local Delta's\nRemoteIds: {data.RemoteChangedIds.Count}", code: 0);
    });

    /// <summary>Every field is as old as it is. The cloud may lack the record because it was deleted there, and then the later one counts.</summary>
    private static IStoreDelta DescribeWhole(ISyncableObject record, Type subjectType)
    {
        var modifiedAt = Math.Max(0, ((IOrreryObject)record).ModifiedAt);
        var times = TimestampsDelta.Merge(record.UnixTimeStamps, null);
        var delta = DeltaLib.CreateDelta(SyncClass.GetSyncClassName(subjectType), SyncId.GetSyncIdName(subjectType), OrreryId.Value(record), modifiedAt);
        delta.SetChange(SyncDTOFields.DELETED_AT, -1L, -1);
        foreach (var (field, value) in ObjectDiffer.GetDifferences(null, record)) delta.SetChange(field, value, times.TryGetValue(field, out var time) ? time : modifiedAt);
        delta.UnixTimeStamps = times.Merge(delta.UnixTimeStamps);
        return delta;
    }
}
