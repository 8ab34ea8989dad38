using Corvane.Dives;
using Corvane.LogBook.DiveSites;
using Corvane.TestKit;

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
        Do(_sites.InsertOrUpdateDiveSite(BlueHole));
        Assert.Equal((BlueHole, 2), (_sites.GetDiveSiteWithID(BlueHole.UniqueId), _updates));

        _sites.UpdatePersistencePath(Ben);
        Assert.Null(_sites.GetDiveSiteWithID(BlueHole.UniqueId));
        Do(_sites.ImportDiveSites(Ana, [BlueHole with { Name = "Another name" }, BlueHole with { UniqueId = "2" }]));
        Assert.Null(_sites.GetDiveSiteWithID("2"));

        Open(Ana);
        Assert.Equal(BlueHole, _sites.GetDiveSiteWithID(BlueHole.UniqueId));
        Assert.NotNull(_sites.GetDiveSiteWithID("2"));
        Assert.False(File.Exists(_folder.File("ben", "divesites.db")));
    }

    /// <summary>Other installations read the same file.</summary>
    [Fact]
    public void The_file_has_a_row_a_site_with_the_columns_of_other_installations()
    {
        Open(Ana);
        Do(_sites.InsertOrUpdateDiveSite(BlueHole));
        using var file = new DatabaseConnection(_folder.File("ana", "divesites.db"));
        Assert.Equal(
            ["Guid", "GeoHash", "Name", "Location", "Region", "Country", "CountryCode", "Latitude", "Longitude", "timestamps", "model_version", "created_at", "modified_at"],
            file.GetColumnNames("dive_site"));
        Assert.Equal(
            $"{BlueHole.UniqueId}|sv0d9cm|Blue Hole|Dahab||Egypt||28.5721|34.5375|{{}}|0|-1|-1",
            file.QueryValues<string>($"SELECT concat_ws('|', {string.Join(',', file.GetColumnNames("dive_site").Select(name => $"ifnull({name}, '')"))}) FROM dive_site").Single());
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
}
