using Corvane.Dives;
using Corvane.LogBook.Map;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Map;

public sealed class CVMapTileControllerTests : IDisposable
{
    private static readonly byte[] SomeTile = DrawnTile.Draw(12, 645, 1400);

    private readonly TemporaryFolder _folder = new();
    private readonly PumpedMainLoop _loop = new();
    private readonly CapturedLog _log = new();
    private readonly MapServer _server = new();
    private readonly CVMapController _map = new();
    private CVMapTileController _tiles;
    private PersistentMapTileCache _cache = new();

    public CVMapTileControllerTests()
    {
        _map.SetSize(700, 500);
        _map.SetZoom(12);
        _tiles = Start();
    }

    public void Dispose()
    {
        _tiles.RemoveAllTiles();
        _server.Dispose();
        _log.Dispose();
        _loop.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public void Tiles_come_from_the_middle_on_and_are_kept()
    {
        var inView = _map.GetTiles();
        DisplayUntil(() => IsComplete());
        Assert.Contains($"/street/12/{inView[0].Tile.Column}/{inView[0].Tile.Row}.png", _server.Requests.Take(2));
        Assert.Equal(inView.Count, _server.Requests.Count);

        _tiles = Start();
        DisplayUntil(() => IsComplete());
        Assert.Equal(inView.Count, _server.Requests.Count);
    }

    [Fact]
    public void At_sea_old_tiles_show_and_the_holes_fill_when_the_server_is_back()
    {
        Keep(_map.GetTiles(), days: 40);
        _server.TileMood = ServerMood.Fails;
        DisplayUntil(() => IsComplete() && _tiles.IsIncomplete);
        _map.PanTheMap(-400, 0);
        DisplayUntil(() => _tiles is { IsIncomplete: true, IsLoading: false });
        Assert.False(IsComplete());

        _server.TileMood = ServerMood.Good;
        _loop.Advance(TimeSpan.FromSeconds(31));
        DisplayUntil(() => IsComplete() && !_tiles.IsIncomplete);
        // Old ones that nobody looks at any more go.
        DisplayUntil(() => Directory.GetFiles(_folder.Path).Length == _map.GetTiles().Count);
    }

    [Theory]
    [InlineData(ServerMood.LoginPage)]
    [InlineData(ServerMood.Half)]
    [InlineData(ServerMood.Refuses)]
    public void What_is_no_tile_is_not_kept_and_the_log_has_no_key(ServerMood mood)
    {
        _tiles.Source = new MapTilerUrlResolver(_server.SatelliteTiles, MapServer.Key);
        _server.TileMood = mood;
        DisplayUntil(() => _tiles.IsIncomplete);
        Assert.Empty(Directory.GetFiles(_folder.Path));
        Assert.Contains($"?key={MapServer.Key}", _server.Requests[0], StringComparison.Ordinal);
        Assert.Contains(_log.Lines, line => line.Contains(_server.SatelliteTiles, StringComparison.Ordinal));
        Assert.DoesNotContain(_log.Lines, line => line.Contains(MapServer.Key, StringComparison.Ordinal));
    }

    [Fact]
    public void A_tile_that_is_broken_in_the_cache_comes_anew()
    {
        DisplayUntil(() => IsComplete());
        // After a power cut a file may be there without what was written.
        foreach (var (i, file) in Directory.GetFiles(_folder.Path).Index()) File.WriteAllBytes(file, File.ReadAllBytes(file)[..(i % 2 * 200)]);
        var requests = _server.Requests.Count;
        _tiles = Start();
        DisplayUntil(() => IsComplete());
        Assert.Equal(2 * requests, _server.Requests.Count);
    }

    [Fact]
    public void A_server_with_too_much_to_do_is_left_alone_for_a_minute()
    {
        _server.TileMood = ServerMood.Overrun;
        DisplayUntil(() => _tiles is { IsIncomplete: true, IsLoading: false });
        var requests = _server.Requests.Count;
        _loop.Advance(TimeSpan.FromSeconds(45));
        _tiles.DisplayTiles(_map.GetTiles());
        _loop.PumpAll();
        Assert.InRange(_server.Requests.Count, requests, 2);

        _server.TileMood = ServerMood.Good;
        _loop.Advance(TimeSpan.FromSeconds(20));
        DisplayUntil(() => IsComplete());
    }

    [Fact]
    public void Only_tiles_in_view_are_asked_for_however_long_the_server_takes()
    {
        _server.TileMood = ServerMood.Silent;
        DisplayUntil(() => _server.Requests.Count == 2);
        _server.TileMood = ServerMood.Good;
        _map.GoTo(new(28.5, 34.5));
        DisplayUntil(() => IsComplete());
        Assert.Equal(2 + _map.GetTiles().Count, _server.Requests.Count);
        Assert.False(_tiles.IsIncomplete);
    }

    [Fact]
    public void A_picture_of_the_former_map_that_comes_late_shows_nowhere()
    {
        Keep(_map.GetTiles(), days: 0);
        _server.TileMood = ServerMood.Silent;
        _tiles.DisplayTiles(_map.GetTiles());
        _tiles.Source = new MapTilerUrlResolver(_server.SatelliteTiles, MapServer.Key);
        DisplayUntil(() => _server.Requests.Count == 2);
        Assert.Empty(_tiles.DisplayTiles(_map.GetTiles()));
    }

    [Fact]
    public void The_former_zoom_shows_until_the_new_one_is_there()
    {
        DisplayUntil(() => IsComplete());
        _server.TileMood = ServerMood.Silent;
        foreach (var zoom in new[] { 14, 11 })
        {
            _map.SetZoom(zoom);
            Assert.True(CoversMiddle());
        }

        // A program that starts there has nothing but coarser tiles in its cache.
        _tiles = Start();
        _map.SetZoom(14);
        DisplayUntil(CoversMiddle);

        bool CoversMiddle() => _tiles.DisplayTiles(_map.GetTiles()).Any(tile => tile.X <= 350 && tile.X + tile.Size > 350 && tile.Y <= 250 && tile.Y + tile.Size > 250);
    }

    [Fact]
    public void The_memory_is_limited_however_far_the_diver_goes()
    {
        _map.SetSize(1280, 720);
        for (var i = 0; i < 12; i++)
        {
            _map.PanTheMap(-1280, 0);
            Keep(_map.GetTiles(), days: 0);
            DisplayUntil(() => IsComplete());
        }

        Assert.InRange(_tiles.BytesInMemory, 24 * 256 * 256 * 4, 48 * 1024 * 1024);
    }

    private CVMapTileController Start() => new(_cache = new(_folder.Path)) { Source = new OsmTileUrlResolver(_server.StreetTiles) };

    /// <summary>These tiles have come some time ago.</summary>
    private void Keep(IEnumerable<CVTileBuildParams> places, int days)
    {
        foreach (var place in places)
        {
            var path = _cache.GetPath(place.Tile.GetTileKey("OSM"));
            File.WriteAllBytes(path, SomeTile);
            File.SetLastWriteTimeUtc(path, _loop.Clock.GetUtcNow().UtcDateTime.AddDays(-days));
        }
    }

    /// <summary>Every tile shows as itself, and not as a part of another.</summary>
    private bool IsComplete() => _map.GetTiles().All(place =>
        _tiles.DisplayTiles(_map.GetTiles()).Any(tile => (tile.X, tile.Y, tile.Size) == (place.X, place.Y, place.Size) && tile.Part.Width == tile.Picture.Image.Width));

    private void DisplayUntil(Func<bool> done) => _loop.PumpUntil(() =>
    {
        _tiles.DisplayTiles(_map.GetTiles());
        return done();
    });
}
