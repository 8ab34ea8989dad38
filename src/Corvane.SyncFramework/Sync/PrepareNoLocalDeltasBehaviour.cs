/*
 * Replaces SendToServerDeltas with one delta for each id in RemoteChangedIds. Each carries the
 * timestamps of the local record merged onto a base of -1, by which the answer can be limited to
 * what is newer.
 */
namespace Corvane.SyncFramework;

/// <summary>Asks for what is newer in the cloud than here, by deltas that change nothing and tell how old every field is.</summary>
public sealed class PrepareNoLocalDeltasBehaviour(IOrreryStore store) : IBehaviour
{
    [BehaviourGet]
    public async Task GetAsync(SyncOpData data, PipeContext messages)
    {
        var (tableName, tableIdKey) = (SyncClass.GetSyncClassName(data.SubjectType), SyncId.GetSyncIdName(data.SubjectType));
        var never = TimestampsDelta.Create(data.SubjectType, -1);
        // ToDictionary throws on a repeated id, so the store has to return each record once.
        var known = (await SyncDeltaStoreUtil.GetLocalSyncableObjects(store, data.SubjectType, data.RemoteChangedIds)).ToDictionary(OrreryId.Value);
        data.SendToServerDeltas = [];
        foreach (var id in data.RemoteChangedIds)
        {
            var record = known.GetValueOrDefault(id);
            // A record that isn't here counts as modified at -1, older than anything in the cloud.
            var delta = DeltaLib.CreateDelta(tableName, tableIdKey, id, (record as IOrreryObject)?.ModifiedAt ?? -1);
            delta.UnixTimeStamps = never.Merge(record?.UnixTimeStamps);
            data.SendToServerDeltas.Add(delta);
        }

        messages.AddMessage($"remoteIds[{data.RemoteChangedIds.Count}] localSyncables[{known.Count}], dummyDeltas[{data.SendToServerDeltas.Count}]", code: 0);
    }
}
