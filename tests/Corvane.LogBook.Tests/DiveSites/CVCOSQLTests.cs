using Corvane.LogBook.Cloud;
using Corvane.LogBook.DiveSites;
using Corvane.SyncFramework;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveSites;

public class CVCOSQLTests
{
    [Fact]
    public void Records_leave_deltas_and_stay_in_memory()
    {
        using var folder = new TemporaryFolder();
        using var loop = new PumpedMainLoop();
        OrrerySyncSetup.InitOrrerySync();
        using var reference = new SQLiteConnectionReference(folder.File("a.db"));
        CVCOSQL.EnsureTables(reference.Connection!);
        OrrerySQL.EnsureTables(reference.Connection!, typeof(dive_site));
        var store = new CVCOSQL(reference);

        loop.PumpUntil(store.Storetable.CommitAsync(typeof(dive_site), [new dive_site { Guid = "a1", Name = "Reef" }, new dive_site { Guid = "a2" }]));
        Assert.Equal(RemoteDateTime.UtcNow.ToUnixTimeStamp(), reference.Connection!.Find<dive_site>("a1")!.CreatedAt);
        Assert.Equal("Reef", reference.Connection.Find<StoreDelta>("dive_site-a1")!.Updates["Name"]);

        // What the cache has is not read again, and what it lacks is.
        reference.Connection.Execute("UPDATE dive_site SET Name = 'Wall'");
        loop.PumpUntil(store.OrreryCache.DeleteAsync(typeof(dive_site), ["a2"]));
        Assert.Equal(["Reef", "Wall"], Get("a1", "a2"));
        Assert.Equal(["Reef", "Wall"], Get("a1", "a2"));

        Assert.Equal(["a1"], loop.PumpUntil(store.Storetable.DeleteAsync(typeof(dive_site), ["a1"])).NIds);
        Assert.Equal(["Wall"], Get("a1", "a2"));
        Assert.Contains("_deleted_at", reference.Connection.Find<StoreDelta>("dive_site-a1")!.Updates.Keys);

        IEnumerable<string?> Get(params string[] ids) => loop.PumpUntil(store.Storetable.GetAsync(typeof(dive_site), ids)).ItemsAs<dive_site>().Select(site => site.Name);
    }
}
