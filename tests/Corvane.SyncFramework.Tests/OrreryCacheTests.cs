/*
 * Tests how OrreryCache adds, finds, drops and expires records. Commit and Get start each
 * asynchronous call and pump the loop until it has ended, and Advance lets time pass without
 * waiting for it.
 */
using Corvane.TestKit;

namespace Corvane.SyncFramework.Tests;

public sealed class OrreryCacheTests : IDisposable
{
    private readonly PumpedMainLoop _loop = new();

    public void Dispose() => _loop.Dispose();

    [Fact]
    public void Records_are_kept_by_their_ids_and_who_asks_for_some_drops_the_others()
    {
        var cache = new OrreryCache();
        var result = Commit(cache, "a", "b");
        Assert.Equal((2, 0), (result.Added!.Count, result.Updated!.Count));
        result = Commit(cache, "b", "c");
        Assert.Equal(("c", "b"), (OrreryId.Value(result.Added!.Single()), OrreryId.Value(result.Updated!.Single())));
        Assert.Equal(["a", "b", "c"], Get(cache).Order());
        // The answer follows the order asked for and skips the unknown x. Because b was not named
        // it is dropped, which the next Get shows.
        Assert.Equal(["c", "a"], Get(cache, "c", "x", "a"));
        Assert.Equal(["a", "c"], Get(cache).Order());
        Assert.Equal(["a"], _loop.PumpUntil(cache.DeleteAsync(typeof(TestSite), ["a", "b"])).NIds);
        Assert.Equal(["c"], Get(cache));
    }

    [Fact]
    public void Old_records_go_and_so_do_too_many()
    {
        var cache = new OrreryCache(new TypeCacheBehaviour(typeof(TestSite), CacheDurationsSec: 60, CacheSize: 2));
        foreach (var id in new[] { "a", "b", "c" })
        {
            Commit(cache, id);
            _loop.Advance(TimeSpan.FromSeconds(20));
        }

        Assert.Equal(["b", "c"], Get(cache).Order());
        // The records date from 0, 20 and 40 seconds. At 81 seconds b is 61 seconds old, over the
        // limit of 60, while c is 41 and stays.
        _loop.Advance(TimeSpan.FromSeconds(21));
        Assert.Equal(["c"], Get(cache));
    }

    private StoreResult Commit(OrreryCache cache, params string[] ids) => _loop.PumpUntil(cache.CommitAsync(typeof(TestSite), [.. ids.Select(id => new TestSite { Id = id })]));

    private IReadOnlyList<string> Get(OrreryCache cache, params string[] ids) => _loop.PumpUntil(cache.GetAsync(typeof(TestSite), ids.Length == 0 ? null : ids)).NIds;
}
