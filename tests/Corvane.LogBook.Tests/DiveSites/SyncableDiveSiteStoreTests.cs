using Corvane.Dives;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.DiveSites;
using Corvane.SyncFramework;
using Corvane.TestKit;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Tests.DiveSites;

public sealed class SyncableDiveSiteStoreTests : IDisposable
{
    private static readonly GeolocationSite BlueHole = new()
    {
        UniqueId = "a1", Name = "Blue Hole", Location = "Dahab", Country = "Egypt", Latitude = 28.5721, Longitude = 34.5375,
    };

    private readonly TemporaryFolder _folder = new();
    private readonly PumpedMainLoop _loop = new();
    private readonly CapturedLog _log = new();
    private readonly SyncableDiveSiteStore _store;
    private readonly long _start;

    public SyncableDiveSiteStoreTests()
    {
        OrrerySyncSetup.InitOrrerySync();
        _start = RemoteDateTime.UtcNow.ToUnixTimeStamp();
        _store = new(Path);
    }

    private string Path => _folder.File("divesites.db");

    public void Dispose()
    {
        _log.Dispose();
        _loop.Dispose();
        _folder.Dispose();
    }

    /// <summary>Other installations read the same file.</summary>
    [Fact]
    public void The_file_has_the_tables_of_other_installations()
    {
        Save(BlueHole);
        Assert.Equal(["nid", "timestamps", "updates", "id", "table_name", "table_id_key", "modified_at"], Ask(file => file.GetColumnNames("deltas")));
        Assert.Equal(
            ["Guid", "GeoHash", "Name", "Location", "Region", "Country", "CountryCode", "Latitude", "Longitude", "timestamps", "model_version", "created_at", "modified_at"],
            Ask(file => file.GetColumnNames("dive_site")));
        var row = Ask(file => file.Find<dive_site>("a1"))!;
        Assert.Equal(("sv0d9cm", "Dahab", null, _start, _start), (row.GeoHash, row.Location, row.Region, row.CreatedAt, row.ModifiedAt));
        Assert.Equal(
            $$"""{"_deleted_at":-1,"guid":"a1","GeoHash":"sv0d9cm","Name":"Blue Hole","Location":"Dahab","Country":"Egypt","Latitude":28.5721,"Longitude":34.5375,"created_at":{{_start}},"modified_at":{{_start}}}""",
            Delta().Updates.ToJson());
        Assert.Equal(row.UnixTimeStamps, Delta().UnixTimeStamps);
    }

    [Fact]
    public void A_site_has_one_delta_with_its_latest_name_and_keeps_its_age()
    {
        Save(BlueHole);
        _loop.Clock.Advance(TimeSpan.FromMinutes(1), () => { });
        var committed = 0;
        _store.OnSyncableCommitEvent += result => committed += result.Items.Count;
        Save(BlueHole with { Name = "The Bells", Country = null });
        Save(BlueHole with { Name = "The Bells", Country = null });

        var (delta, row) = (Delta(), Ask(file => file.Find<dive_site>("a1"))!);
        Assert.Equal(("dive_site-a1", "dive_site", "guid", "The Bells", null), (delta.Id, delta.TableName, delta.TableIdKey, delta.Updates["Name"], delta.Updates["Country"]));
        Assert.Equal((_start + 60, _start + 60, _start, _start), (delta.ModifiedAt, delta.UnixTimeStamps["Name"], delta.UnixTimeStamps["Location"], row.CreatedAt));
        Assert.Equal(2, committed);
    }

    /// <summary>The file tells it by its times alone.</summary>
    [Fact]
    public void A_name_that_the_diver_has_given_is_told_from_one_that_was_found()
    {
        var nameless = BlueHole with { Name = null };
        Assert.Equal([false, false, true, true], new[] { nameless, BlueHole, BlueHole with { Name = "The Bells", IsNamedByDiver = true }, nameless }.Select(SaveAndRead));
        Save(nameless with { UniqueId = "a2" });
        Save(BlueHole with { UniqueId = "a2", IsNamedByDiver = true });
        Assert.True(_loop.PumpUntil(_store.GetAllDiveSites()).Single(site => site.UniqueId == "a2").IsNamedByDiver);

        bool SaveAndRead(GeolocationSite site)
        {
            Save(site);
            return Assert.Single(_loop.PumpUntil(_store.GetAllDiveSites())).IsNamedByDiver;
        }
    }

    [Fact]
    public void A_deleted_site_that_comes_back_is_not_deleted()
    {
        Save(BlueHole);
        _loop.PumpUntil(_store.DeleteDiveSite(BlueHole));
        var deleted = Delta();
        Assert.Equal(["_deleted_at", "modified_at"], deleted.Updates.Keys);
        Assert.True(deleted.ModifiedAt > _start);
        Assert.Empty(_loop.PumpUntil(_store.GetAllDiveSites()));

        Save(BlueHole);
        Assert.Equal(("Blue Hole", -1L), (Delta().Updates["Name"], Delta().Updates["_deleted_at"]));
        Assert.True(Delta().UnixTimeStamps["_deleted_at"] > deleted.UnixTimeStamps["_deleted_at"]);
        Assert.Equal([BlueHole], _loop.PumpUntil(_store.GetAllDiveSites()));
    }

    [Fact]
    public void A_cleared_file_takes_sites_again_and_forgets_no_change()
    {
        _loop.PumpUntil(_store.ClearAll());
        Save(BlueHole);
        _loop.PumpUntil(_store.ClearAll());
        Assert.Empty(_loop.PumpUntil(_store.GetAllDiveSites()));
        Save(BlueHole with { UniqueId = "a2" });
        Assert.Equal(["a2"], _loop.PumpUntil(_store.GetAllDiveSites()).Select(site => site.UniqueId));
        Assert.Equal(["a1", "a2"], Ask(file => file.QueryValues<string>("SELECT nid FROM deltas ORDER BY nid")));
    }

    [Fact]
    public void Site_and_delta_are_stored_together_or_not_at_all()
    {
        Save(BlueHole);
        var before = Delta().Updates.ToJson();
        Ask(file => file.Execute("CREATE TRIGGER full BEFORE INSERT ON dive_site BEGIN SELECT raise(FAIL, 'disk full'); END"));
        Assert.Throws<SqliteException>(() => Save(BlueHole with { Name = "The Bells" }));
        Assert.Equal(before, Delta().Updates.ToJson());
    }

    [Fact]
    public void A_process_that_is_killed_leaves_each_change_with_its_delta()
    {
        using var settings = new FreshSettings();
        // On a busy machine a process may be killed before it has named any.
        _loop.PumpUntil(_store.SaveDiveSites([.. Enumerable.Range(0, 10).Select(site => new GeolocationSite { UniqueId = $"{site}", Name = "No name yet" })]));
        for (var i = 0; i < 3; i++) _loop.PumpUntil(DoomedProcess.Run("name sites", _folder.File("dives.db"), TimeSpan.FromMilliseconds(700 + i * 171)));

        var names = Ask(file => file.QueryValues<string>("SELECT Name FROM dive_site"));
        Assert.Equal(10, names.Count);
        Assert.Equal(names[0], Assert.Single(names.Distinct()));
        Assert.Equal(names, Ask(file => file.Query<StoreDelta>("SELECT * FROM deltas")).Select(delta => delta.Updates["Name"]));
    }

    private void Save(GeolocationSite site) => _loop.PumpUntil(_store.SaveDiveSites([site]));

    private StoreDelta Delta() => Ask(file => file.Query<StoreDelta>("SELECT * FROM deltas")).Single();

    private T Ask<T>(Func<DatabaseConnection, T> ask)
    {
        using var file = new DatabaseConnection(Path);
        return ask(file);
    }
}
