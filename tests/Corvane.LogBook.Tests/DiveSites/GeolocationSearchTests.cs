using Corvane.Dives;
using Corvane.LogBook.DiveSites;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveSites;

public sealed class GeolocationSearchTests : IDisposable
{
    private readonly PumpedMainLoop _loop = new();
    private readonly Source _own = new(asked => asked.Contains("reef", StringComparison.Ordinal) || asked is "k2" or "28.5721, 34.5372" ? [new() { UniqueId = "1", Name = "My reef" }] : []);
    private readonly Source _world = new(asked => asked == "nowhere" ? [] : [new() { Name = $"{asked} of the world" }]);
    private readonly GeolocationSearch _search;

    public GeolocationSearchTests() => _search = new(new LocationDataSearch(_world, _own));

    private string Found => string.Join(" | ", _search.Results.Select(site => site.Name));

    public void Dispose() => _loop.Dispose();

    [Fact]
    public void While_the_diver_types_their_own_sites_come_at_once_and_places_only_for_the_last_text()
    {
        foreach (var text in new[] { "re", "ree", "Reef", "Reefs" })
        {
            _ = _search.RunNewSearchOnInput(text);
            _loop.Advance(TimeSpan.FromMilliseconds(200));
        }

        Assert.Equal(("My reef", 0), (Found, _world.Asked.Count));
        _loop.Advance(TimeSpan.FromMilliseconds(100));
        Assert.Equal("My reef | reefs of the world", Found);
        Assert.Equal(["reefs"], _world.Asked);

        _ = _search.RunNewSearchOnInput("re");
        Assert.Equal(("", ""), (Found, _search.Hint));
        _ = _search.RunNewSearchOnInput("K2");
        _loop.Advance(TimeSpan.FromMilliseconds(300));
        Assert.Equal(("My reef", 1), (Found, _world.Asked.Count));
    }

    [Fact]
    public void An_older_search_that_ends_later_shows_nothing()
    {
        _world.Holds = new();
        var older = _search.RunNewSearchOnInput("dahab");
        _loop.Advance(TimeSpan.FromMilliseconds(300));
        var slow = _world.Holds;
        _world.Holds = null;
        _ = _search.RunNewSearchOnInput("sydney");
        _loop.Advance(TimeSpan.FromMilliseconds(300));
        slow.SetResult();
        _loop.PumpUntil(older);
        Assert.Equal("sydney of the world", Found);
    }

    [Theory]
    [InlineData("28.5721, 34.5372", "28.57210 34.53720 | My reef | 28.5721, 34.5372 of the world")]
    [InlineData("-33.8688 151.2093", "-33.86880 151.20930 | -33.8688, 151.2093 of the world")]
    [InlineData("0 0", "")]
    [InlineData("12.5", "")]
    [InlineData("12° 34", "12° 34 of the world")]
    public void Coordinates_are_a_place_too(string text, string found)
    {
        _ = _search.RunNewSearchOnInput(text);
        _loop.Advance(TimeSpan.FromMilliseconds(300));
        Assert.Equal(found, Found);
    }

    [Fact]
    public void One_of_the_sources_is_always_on_and_the_diver_reads_why_nothing_is_found()
    {
        _search.SetDiveSites(false);
        _search.SetGeocoding(false);
        Assert.Equal((true, false), (_search.DiveSites, _search.Geocoding));
        _search.SetDiveSites(false);
        Assert.Equal((false, true), (_search.DiveSites, _search.Geocoding));

        _ = _search.RunNewSearchOnInput("nowhere");
        _loop.Advance(TimeSpan.FromMilliseconds(300));
        Assert.Equal(("gps/search_no_place", 0), (_search.Hint, _own.Asked.Count));
        _world.Holds = new();
        _world.Holds.SetException(new HttpRequestException("At sea."));
        _ = _search.RunNewSearchOnInput("dahab");
        _loop.Advance(TimeSpan.FromMilliseconds(300));
        Assert.Equal("gps/search_no_answer", _search.Hint);
    }

    private sealed class Source(Func<string, IReadOnlyList<GeolocationSite>> find) : IWantAGeolocation
    {
        public List<string> Asked { get; } = [];

        /// <summary>Answers wait for it.</summary>
        public TaskCompletionSource? Holds { get; set; }

        public async Task<IReadOnlyList<GeolocationSite>> GetLocationsWithName(string targetName, string languageCode)
        {
            Asked.Add(targetName);
            if (Holds is { } holds) await holds.Task;
            return find(targetName);
        }

        public Task<IReadOnlyList<GeolocationSite>> GetLocationsForCoordinates(GPSCoordinates coordinates, string languageCode)
            => GetLocationsWithName(string.Create(System.Globalization.CultureInfo.InvariantCulture, $"{coordinates.Latitude}, {coordinates.Longitude}"), languageCode);
    }
}
