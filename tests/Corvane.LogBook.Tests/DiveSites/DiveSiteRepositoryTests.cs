using Corvane.Dives;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.DiveSites;
using Corvane.TestKit;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Tests.DiveSites;

public sealed class DiveSiteRepositoryTests : IDisposable
{
    private static readonly GeolocationSite BlueHole = new()
    {
        UniqueId = "5d2fd9a4-0c3f-4f0c-8a6d-0d4f6f3f1a01", Name = "Blue Hole", Location = "Dahab", Country = "Egypt", Latitude = 28.5721, Longitude = 34.5375,
    };

    private readonly TemporaryFolder _folder = new();
    private readonly PumpedMainLoop _loop = new();
    private readonly FreshSettings _settings = new();
    private readonly CapturedLog _log = new();
    private readonly ScriptedPorts _ports = new();
    private readonly DiveSiteRepository _sites = new();
    private int _updates;

    public DiveSiteRepositoryTests()
    {
        OrrerySyncSetup.InitOrrerySync();
        DivePlace.FindSite = _sites.GetShownSite;
        Directory.CreateDirectory(_folder.File("ana"));
        Directory.CreateDirectory(_folder.File("ben"));
        _sites.DiveSitesUpdated += () =>
        {
            Assert.True(_loop.IsMainThread);
            _updates++;
        };
    }

    private string Ana => _folder.File("ana", "dive_data.db");

    private string Ben => _folder.File("ben", "dive_data.db");

    public void Dispose()
    {
        DivePlace.FindSite = _ => null;
        _sites.Dispose();
        _ports.Dispose();
        _log.Dispose();
        _settings.Dispose();
        _loop.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public void A_site_belongs_to_the_log_book_in_which_it_was_stored()
    {
        Open(Ana);
        Do(_sites.InsertOrUpdateDiveSite(BlueHole with { Name = "Hole" }));
        var renamed = BlueHole with { IsNamedByDiver = true };
        Do(_sites.InsertOrUpdateDiveSite(renamed));
        Assert.Equal((renamed, 2), (_sites.GetDiveSiteWithID(BlueHole.UniqueId), _updates));

        _sites.UpdatePersistencePath(Ben);
        Assert.Null(_sites.GetDiveSiteWithID(BlueHole.UniqueId));
        Do(_sites.ImportDiveSites(Ana, [BlueHole with { Name = "Another name" }, BlueHole with { UniqueId = "2" }]));
        Assert.Null(_sites.GetDiveSiteWithID("2"));

        Open(Ana);
        Assert.Equal(renamed, _sites.GetDiveSiteWithID(BlueHole.UniqueId));
        Assert.NotNull(_sites.GetDiveSiteWithID("2"));
        Assert.False(File.Exists(_folder.File("ben", "divesites.db")));
    }

    [Fact]
    public void A_name_that_was_found_here_gives_way_to_the_divers_own()
    {
        Open(Ana);
        Do(_sites.ImportDiveSites(Ana, [BlueHole with { Name = "Dahab" }, BlueHole with { UniqueId = "2", Name = "Assalah" }, BlueHole with { UniqueId = "3" }]));
        // A log book tells who has given a name, a UDDF file doesn't.
        Do(_sites.ImportDiveSites(Ana, [BlueHole with { Country = null, IsNamedByDiver = true }, BlueHole with { UniqueId = "3", Name = "Dahab" }]));
        Do(_sites.KeepArrived(Ana, [new("2", "The Bells", 1, 2), new(BlueHole.UniqueId, "Another name", 1, 2), new("3", "", 1, 2)]));
        GeolocationSite[] expected = [BlueHole with { IsNamedByDiver = true }, BlueHole with { UniqueId = "2", Name = "The Bells", IsNamedByDiver = true }, BlueHole with { UniqueId = "3" }];
        Assert.Equal(expected, _sites.GetAllUserDiveSites());
        Assert.Equal(expected.ToHashSet(), Do(new DiveSiteDB(_folder.File("ana", "divesites.db")).GetAllDiveSites()).ToHashSet());
    }

    [Fact]
    public void Only_what_the_diver_has_deleted_counts_as_deleted()
    {
        Open(Ana);
        string[] ids = ["deleted", "back again", "withdrawn"];
        Do(_sites.ImportDiveSites(Ana, ids.Select(id => BlueHole with { UniqueId = id })));
        foreach (var id in ids[..2]) Do(_sites.RemoveDiveSite(BlueHole with { UniqueId = id }));
        Do(_sites.WithdrawDiveSite(BlueHole with { UniqueId = ids[2] }, Ana));
        Do(_sites.ImportDiveSites(Ana, [BlueHole with { UniqueId = ids[1] }]));
        Assert.Equal([true, false, false], ids.Select(_sites.WasDeleted));
        _sites.UpdatePersistencePath(null);
        Open(Ana);
        Assert.Equal([true, false, false], ids.Select(_sites.WasDeleted));
    }

    /// <summary>It would be the site of every dive that names none.</summary>
    [Fact]
    public void A_site_without_an_id_is_nobodys()
    {
        Do(new DiveSiteDB(_folder.File("ana", "divesites.db")).SaveDiveSites([BlueHole with { UniqueId = "" }, BlueHole]));
        Open(Ana);
        Assert.Equal([BlueHole], _sites.GetAllUserDiveSites());
    }

    [Fact]
    public void A_damaged_file_is_set_aside_and_the_diver_told()
    {
        var path = _folder.File("ana", "divesites.db");
        File.WriteAllText(path, new string('x', 5_000));

        Open(Ana);
        Do(_sites.InsertOrUpdateDiveSite(BlueHole));

        Assert.Equal(5_000, new FileInfo(path + ".damaged").Length);
        Assert.Single(_ports.Notices);
        Assert.Equal([BlueHole], Do(new DiveSiteDB(path).GetAllDiveSites()));
    }

    [Theory]
    [InlineData("dive_site")]
    [InlineData("deltas")]
    [InlineData("sqlite_autoindex_deltas_1")]
    public void A_damaged_page_costs_neither_sites_nor_what_a_sync_has_to_tell(string lost)
    {
        var path = _folder.File("ana", "divesites.db");
        var sites = Enumerable.Range(0, 200).Select(i => BlueHole with { UniqueId = $"site {i:D3}", Latitude = i / 10.0 }).ToList();
        Do(_sites.ImportDiveSites(Ana, sites));
        long page;
        using (var file = new DatabaseConnection(path)) page = file.QueryValues<long>("SELECT rootpage FROM sqlite_master WHERE name = ?", lost)[0];
        using (var file = File.OpenWrite(path))
        {
            file.Position = (page - 1) * 4096;
            file.Write(new byte[4096]);
        }

        Open(Ana);
        sites[7] = sites[7] with { Name = "The Bells", IsNamedByDiver = true };
        Assert.True(Do(_sites.InsertOrUpdateDiveSite(sites[7])));

        Assert.Equal(sites, _sites.GetAllUserDiveSites().OrderBy(site => site.UniqueId));
        Assert.Equal(sites, Do(new DiveSiteDB(path).GetAllDiveSites()).OrderBy(site => site.UniqueId));
        using var renewed = new DatabaseConnection(path);
        Assert.Equal(sites.Select(site => site.UniqueId), renewed.QueryValues<string>("SELECT nid FROM deltas ORDER BY nid"));
        Assert.True(File.Exists(path + ".damaged"));
        Assert.Single(_ports.Notices);
    }

    [Fact]
    public void A_file_that_has_gone_meanwhile_is_made_anew_with_all_sites()
    {
        Open(Ana);
        Do(_sites.InsertOrUpdateDiveSite(BlueHole));
        File.Delete(_folder.File("ana", "divesites.db"));
        Do(_sites.InsertOrUpdateDiveSite(BlueHole with { UniqueId = "2" }));
        Assert.Equal([BlueHole, BlueHole with { UniqueId = "2" }], Do(new DiveSiteDB(_folder.File("ana", "divesites.db")).GetAllDiveSites()));
    }

    [Fact]
    public void What_another_program_has_written_is_shown_and_not_overwritten()
    {
        Open(Ana);
        Do(_sites.InsertOrUpdateDiveSite(BlueHole with { Name = "Hole" }));
        Rename("Blue Hole");
        Do(_sites.CompleteDiveSite(BlueHole with { Name = "Found", Region = "Sinai" }, Ana));
        Assert.Equal(("Blue Hole", "Sinai"), (_sites.GetDiveSiteWithID(BlueHole.UniqueId)!.Name, _sites.GetDiveSiteWithID(BlueHole.UniqueId)!.Region));

        Rename("The Arch");
        _sites.FollowFile();
        _sites.FollowFile();
        _loop.PumpUntil(() => _sites.GetDiveSiteWithID(BlueHole.UniqueId)!.Name == "The Arch");

        void Rename(string name)
        {
            using var elsewhere = new DiveSiteRepository();
            Do(elsewhere.InsertOrUpdateDiveSite(BlueHole with { Name = name }, Ana));
            var file = _folder.File("ana", "divesites.db");
            File.SetLastWriteTimeUtc(file, File.GetLastWriteTimeUtc(file).AddSeconds(1));
        }
    }

    [Fact]
    public void A_dive_is_named_after_the_site_at_which_it_began()
    {
        var dive = SampleDives.KelpForest();
        dive.DiveLogDetails = new("1");
        Open(Ana);
        Do(_sites.InsertOrUpdateDiveSite(BlueHole));
        Do(_sites.InsertOrUpdateDiveSite(new() { UniqueId = "nameless" }));

        Assert.Equal(["28.50000 34.50000", "28.50000 34.50000", "28.50000 34.50000", "Blue Hole, Dahab"], new[] { "", "deleted", "nameless", BlueHole.UniqueId }.Select(NameAt));

        string? NameAt(string siteId)
        {
            dive.DiveLogDetails.GnssEntryLocation = new(MapWaypointSerializer.ConvertMapWaypointToString(new(28.5, 34.5, siteId)));
            return DivePlace.InList(dive);
        }
    }

    [Fact]
    public void A_dive_whose_site_stayed_on_another_installation_shows_the_nearest_one()
    {
        var dive = SampleDives.KelpForest();
        Open(Ana);
        Do(_sites.InsertOrUpdateDiveSite(BlueHole));
        Do(_sites.InsertOrUpdateDiveSite(BlueHole with { UniqueId = "2", Name = "The Bells", Latitude = 28.5733 }));

        Assert.Equal(["Blue Hole", "The Bells", null, null], new[] { (28.5722, 34.5374), (28.5735, 34.5374), (28.6, 34.5374), (95, 34.5374) }.Select(SiteAt));
        Do(_sites.RemoveDiveSite(BlueHole));
        Assert.Equal("The Bells", SiteAt((28.5722, 34.5374)));

        string? SiteAt((double Latitude, double Longitude) point)
        {
            dive.DiveLogDetails = new("1") { GnssEntryLocation = new(new { point.Latitude, point.Longitude, LinkRefID = "elsewhere" }.ToJson()) };
            return _sites.GetShownSite(dive)?.Name;
        }
    }

    [Fact]
    public void Sites_are_found_by_words_by_position_and_by_range()
    {
        Open(Ana);
        Do(_sites.InsertOrUpdateDiveSite(BlueHole));
        Do(_sites.InsertOrUpdateDiveSite(new() { UniqueId = "taveuni", Name = "Rainbow Reef", Country = "Fiji", Latitude = -16.8, Longitude = 179.9999 }));

        Assert.Equal(["Blue Hole"], Names(_sites.GetLocationsWithName("hole EGY", "en")));
        Assert.Empty(Names(_sites.GetLocationsWithName("hole fiji", "en")));
        Assert.Equal(["Blue Hole"], Names(_sites.GetLocationsWithName("Bl", "en")));
        // Beyond longitude 180 the next cell begins at -180.
        Assert.Equal(["Rainbow Reef"], Names(_sites.GetLocationsForCoordinates(new(-16.8, -179.9999), "en")));
        Assert.Empty(Names(_sites.GetLocationsForCoordinates(new(-16.8, -179.99), "en")));
        Assert.Equal(["Blue Hole"], Names(_sites.GetAllSitesWithinRange(new(28, 34), new(29, 35), "en")));
        Assert.Empty(Names(_sites.GetAllSitesWithinRange(new(BlueHole.Latitude, 34), new(29, 35), "en")));
        // Longitude 180 is no border: the map goes on there.
        Do(_sites.InsertOrUpdateDiveSite(new() { UniqueId = "line", Name = "Dateline", Latitude = -16.8, Longitude = 180 }));
        Assert.Equal(["Rainbow Reef", "Dateline"], Names(_sites.GetAllSitesWithinRange(new(-17, 179), new(-16, 180), "en")));

        IEnumerable<string?> Names(Task<IReadOnlyList<GeolocationSite>> search) => Do(search).Select(site => site.Name);
    }

    [Fact]
    public void Sites_of_others_are_found_too_but_stay_as_they_are()
    {
        using var sites = new DiveSiteRepository([new SeededSites(), new BrokenSource()], [new SeededSites()]);
        sites.UpdatePersistencePath(Ana);
        Assert.Equal(["Seeded"], Do(sites.GetLocationsWithName("anything", "en")).Select(site => site.Name));
        var seeded = sites.GetDiveSiteWithID("seeded")!;
        Assert.False(Do(sites.InsertOrUpdateDiveSite(seeded with { Name = "Mine" })) || Do(sites.RemoveDiveSite(seeded)));
        Assert.False(File.Exists(_folder.File("ana", "divesites.db")));
        Assert.Empty(_ports.Notices);
    }

    [Fact]
    public void A_change_that_cannot_be_stored_is_told_and_the_former_site_stays()
    {
        Open(Ana);
        Assert.True(Do(_sites.InsertOrUpdateDiveSite(BlueHole)));
        using (var file = new DatabaseConnection(_folder.File("ana", "divesites.db"))) file.Execute("CREATE TRIGGER full BEFORE INSERT ON dive_site BEGIN SELECT raise(FAIL, 'disk full'); END");

        Assert.False(Do(_sites.InsertOrUpdateDiveSite(BlueHole with { Name = "The Bells" })));
        Assert.Equal((BlueHole, 1), (_sites.GetDiveSiteWithID(BlueHole.UniqueId), _ports.Notices.Count));
    }

    [Fact]
    public void A_busy_file_is_read_as_soon_as_it_can_be_and_nothing_passes_for_its_sites_before()
    {
        Do(_sites.ImportDiveSites(Ana, [BlueHole]));
        Task loaded;
        using (var program = new SqliteConnection($"Data Source={_folder.File("ana", "divesites.db")};Pooling=False"))
        {
            program.Open();
            using var command = program.CreateCommand();
            command.CommandText = "begin exclusive";
            command.ExecuteNonQuery();
            _sites.UpdatePersistencePath(Ana);
            loaded = _sites.WhenLoaded(CancellationToken.None);
            _loop.PumpUntil(() => _log.Lines.Any(line => line.Contains("cannot be read")));
            Assert.False(loaded.IsCompleted);
        }

        _loop.PumpUntil(() =>
        {
            _loop.Advance(TimeSpan.FromSeconds(5));
            return loaded.IsCompleted;
        });
        Assert.Equal([BlueHole], _sites.GetAllUserDiveSites());
    }

    [Fact]
    public void What_a_sync_has_changed_is_shown()
    {
        Open(Ana);
        Do(_sites.InsertOrUpdateDiveSite(BlueHole));
        Do(new DiveSiteDB(_folder.File("ana", "divesites.db")).SaveDiveSites([BlueHole with { Name = "From elsewhere" }]));
        OrreryDiveSiteStoreInterface.SyncComplete([BlueHole.UniqueId]);
        _loop.PumpUntil(() => _sites.GetDiveSiteWithID(BlueHole.UniqueId)!.Name == "From elsewhere");
    }

    private void Open(string logBookPath)
    {
        _sites.UpdatePersistencePath(logBookPath);
        Do(_sites.GetDiveSites(logBookPath));
        _loop.PumpAll();
    }

    private T Do<T>(Task<T> task) => _loop.PumpUntil(task);

    private void Do(Task task)
    {
        _loop.PumpUntil(task);
        _loop.PumpAll();
    }

    private sealed class SeededSites : IWantAGeolocation, IWantADiveSite
    {
        private static readonly IReadOnlyList<GeolocationSite> Sites = [new() { UniqueId = "seeded", Name = "Seeded", IsReadOnly = true }];

        public Task<IReadOnlyList<GeolocationSite>> GetLocationsWithName(string targetName, string languageCode) => Task.FromResult(Sites);

        public Task<IReadOnlyList<GeolocationSite>> GetLocationsForCoordinates(GPSCoordinates coordinates, string languageCode) => Task.FromResult(Sites);

        public GeolocationSite? GetDiveSiteWithID(string siteID) => Sites.FirstOrDefault(site => site.UniqueId == siteID);

        public Task<IReadOnlyList<GeolocationSite>> GetAllSitesWithinRange(GPSCoordinates minCoordinates, GPSCoordinates maxCoordinates, string languageCode)
            => Task.FromResult(Sites);
    }

    private sealed class BrokenSource : IWantAGeolocation
    {
        public Task<IReadOnlyList<GeolocationSite>> GetLocationsWithName(string targetName, string languageCode) => throw new IOException();

        public Task<IReadOnlyList<GeolocationSite>> GetLocationsForCoordinates(GPSCoordinates coordinates, string languageCode) => throw new IOException();
    }
}
