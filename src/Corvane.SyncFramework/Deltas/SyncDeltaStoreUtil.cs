using static Corvane.SyncFramework.SyncDTOFields;

namespace Corvane.SyncFramework;

/// <summary>The deltas that wait in a store beside their records, as records of the type <c>TDelta</c>.</summary>
public static class SyncDeltaStoreUtil
{
    /// <summary>The deltas of records that are about to be stored. See <see cref="DeltaProcessUtils.ProcessItems"/>.</summary>
    public static async Task<IReadOnlyList<IStoreDelta>> CreateDeltaFromOriginalStoreItemAsync<TDelta>(
        IOrreryStore store, Type subjectType, IReadOnlyList<object> items) where TDelta : IStoreDelta
    {
        string[] ids = [.. items.Select(OrreryId.Value)];
        var originals = await store.GetAsync(subjectType, ids);
        return DeltaProcessUtils.ProcessItems(subjectType, items, originals.Items, await GetLocalStoredDeltas<TDelta>(store, subjectType, ids));
    }

    public static Task CommitDeltasAsync<TDelta>(IOrreryStore store, IReadOnlyList<IStoreDelta> deltas) where TDelta : IStoreDelta
        => store.CommitAsync(typeof(TDelta), deltas);

    /// <summary>Deletes the records. What else was waiting of them gives way to their deletion.</summary>
    /// <param name="utcModifiedTime">Unix seconds.</param>
    public static async Task DeleteAsync<TDelta>(IOrreryStore store, Type subjectType, IReadOnlyList<string> ids, long utcModifiedTime) where TDelta : IStoreDelta
    {
        var (tableName, tableIdKey) = (SyncClass.GetSyncClassName(subjectType), SyncId.GetSyncIdName(subjectType));
        var deltas = new List<IStoreDelta>();
        foreach (var id in ids)
        {
            var delta = DeltaLib.CreateDelta(tableName, tableIdKey, id, utcModifiedTime);
            delta.SetChange(DELETED_AT, utcModifiedTime, utcModifiedTime);
            delta.SetChange(MODIFIED_AT, utcModifiedTime, utcModifiedTime);
            deltas.Add(delta);
        }

        await CommitDeltasAsync<TDelta>(store, deltas);
        await store.DeleteAsync(subjectType, ids);
    }

    /// <summary>The stored deltas of these records.</summary>
    public static async Task<IReadOnlyList<IStoreDelta>> GetLocalStoredDeltas<TDelta>(
        IOrreryStore store, Type subjectType, IEnumerable<string> localChangedIds) where TDelta : IStoreDelta
    {
        var tableName = SyncClass.GetSyncClassName(subjectType);
        return (await store.GetAsync(typeof(TDelta), [.. localChangedIds.Select(id => DeltaLib.GetDeltaId(tableName, id))])).ItemsAs<IStoreDelta>();
    }

    public static async Task<IReadOnlyList<ISyncableObject>> GetLocalSyncableObjects(IOrreryStore store, Type subjectType, IReadOnlyList<string> localChangedIds)
        => (await store.GetAsync(subjectType, localChangedIds)).ItemsAs<ISyncableObject>();

    /// <summary>The ids of all records of this type of which a delta waits.</summary>
    public static Task<IReadOnlyList<string>> GetLocalDeltaIds<TDelta>(IOrreryStore store, Type subjectType) where TDelta : IStoreDelta
        => store.GetNIds(typeof(TDelta), new WhereClauses("table_name = ?") { Values = [SyncClass.GetSyncClassName(subjectType)] });
}
