using System.Collections.Concurrent;

namespace Corvane.SyncFramework;

/// <summary>
/// Keeps records in memory, the objects themselves. It tells nobody of what it does, and knows no other data. Any thread may use it.
/// </summary>
public sealed class OrreryCache(params IEnumerable<TypeCacheBehaviour> behaviours) : IOrreryStore
{
    private readonly Dictionary<Type, TypeCacheBehaviour> _behaviours = behaviours.ToDictionary(behaviour => behaviour.Type);
    private readonly ConcurrentDictionary<Type, ConcurrentDictionary<string, CacheItem>> _caches = new();

    public EventSubjectController<StoreResult> StoreObserver { get; } = new();

    public Task<StoreResult> CommitAsync(Type subjectType, IReadOnlyList<object> items, params IReadOnlyList<object> otherData)
    {
        var cache = CacheOf(subjectType);
        var isKnown = items.ToLookup(item => cache.ContainsKey(OrreryId.Value(item)));
        var result = new StoreResult(ActionType.Commit, subjectType, items) { Added = [.. isKnown[false]], Updated = [.. isKnown[true]] };
        foreach (var item in items) cache[OrreryId.Value(item)] = new(item, MachinePorts.Clock.GetUtcNow());
        if (_behaviours.TryGetValue(subjectType, out var behaviour) && cache.Count > behaviour.CacheSize)
        {
            foreach (var (id, _) in cache.ToArray().OrderByDescending(entry => entry.Value.LastUpdated).Skip((int)behaviour.CacheSize)) cache.TryRemove(id, out _);
        }

        return Task.FromResult(result);
    }

    /// <summary>Answers the records that are cached, and drops all others of the type: they are no longer needed.</summary>
    public Task<StoreResult> GetAsync(Type subjectType, IReadOnlyList<string>? ids, params IReadOnlyList<object> otherData)
    {
        var cache = CacheOf(subjectType);
        var oldest = _behaviours.TryGetValue(subjectType, out var behaviour) ? MachinePorts.Clock.GetUtcNow().AddSeconds(-behaviour.CacheDurationsSec) : DateTimeOffset.MinValue;
        ids ??= [.. cache.Keys];
        var asked = ids.ToHashSet();
        foreach (var (id, item) in cache)
        {
            if (!asked.Contains(id) || item.LastUpdated < oldest) cache.TryRemove(id, out _);
        }

        return Task.FromResult(new StoreResult(ActionType.Get, subjectType, Find(cache, ids)));
    }

    public Task<StoreResult> DeleteAsync(Type subjectType, IReadOnlyList<string> ids, params IReadOnlyList<object> otherData)
    {
        var cache = CacheOf(subjectType);
        var deleted = Find(cache, ids);
        foreach (var id in ids) cache.TryRemove(id, out _);
        return Task.FromResult(new StoreResult(ActionType.Delete, subjectType, deleted) { Deleted = deleted });
    }

    /// <summary>The ids of all cached records, also of those that are out of date.</summary>
    public Task<IReadOnlyList<string>> GetNIds(Type subjectType, params IReadOnlyList<object> otherData)
        => Task.FromResult<IReadOnlyList<string>>([.. CacheOf(subjectType).Keys]);

    private static IReadOnlyList<object> Find(ConcurrentDictionary<string, CacheItem> cache, IReadOnlyList<string> ids)
        => [.. ids.Select(id => cache.GetValueOrDefault(id)?.Item).OfType<object>()];

    private ConcurrentDictionary<string, CacheItem> CacheOf(Type subjectType) => _caches.GetOrAdd(subjectType, _ => new());

    private sealed record CacheItem(object Item, DateTimeOffset LastUpdated);
}
