using Corvane.Dives;
using Corvane.LogBook.DiveSites;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveSites;

public sealed class PositionStackFrameworkTests : IDisposable
{
    private static readonly GeolocationSite Reef = new() { UniqueId = "1", Name = "Dahab Reef" };

    private readonly MapServer _server = new();
    private readonly CapturedLog _log = new();
    private readonly PositionStackFramework _places;

    public PositionStackFrameworkTests() => _places = new(_server.PlaceSearch, MapServer.Key);

    public void Dispose()
    {
        _log.Dispose();
        _server.Dispose();
    }

    [Fact]
    public async Task A_place_is_found_by_its_name_and_by_its_position()
    {
        var dahab = Assert.Single(await _places.GetLocationsWithName("dahab", "en"));
        Assert.Equal(
            new GeolocationSite
            {
                Name = "Dahab", Region = "South Sinai", Country = "Egypt", CountryCode = "EG", Latitude = 28.5091, Longitude = 34.5136,
                BoundingBox = new(28.46, 34.48, 28.58, 34.55),
            },
            dahab);
        Assert.Equal("Sydney", (await _places.GetLocationsForCoordinates(new(-33.8688, 151.2093), "de"))[0].Name);

        await _places.GetLocationsWithName("Blue Hole?&limit=9", "en");
        await _places.GetLocationsForCoordinates(new(12.3456789, -45.1), "de");
        var common = $"?access_key={MapServer.Key}&query=";
        Assert.Equal(
            [
                $"/v1/forward{common}Blue%20Hole%3F%26limit%3D9&limit=4&language=en&bbox_module=1",
                $"/v1/reverse{common}12.34568%2C-45.10000&limit=4&language=de&bbox_module=1",
            ],
            _server.Requests.Skip(2));
    }

    [Fact]
    public void One_place_that_cannot_be_read_costs_no_other()
    {
        var places = PositionStackFramework.GetParsedGeocodingData(
            """
            {"data": [{"name": "A", "latitude": 1.5, "longitude": "-2,25", "bbox_module": [1, 2, 3]}, {"name": {"en": "B"}}, [], {}, 7, {"name": "C", "region": null}]}
            """);
        var found = PositionStackFramework.ConvertModelToGPSSearchResult(places);
        Assert.Equal(["A", "C"], found.Select(place => place.Name));
        Assert.Equal((1.5, -2.25, null), (found[0].Latitude, found[0].Longitude, found[0].BoundingBox));
        Assert.Contains("PositionStackFramework failed to deserialize result: ", string.Join('\n', _log.Lines));
    }

    [Theory]
    [InlineData(ServerMood.Refuses)]
    [InlineData(ServerMood.Fails)]
    [InlineData(ServerMood.LoginPage)]
    [InlineData(ServerMood.Half)]
    public async Task Without_an_answer_the_divers_own_sites_are_found_and_no_key_is_logged(ServerMood mood)
    {
        _server.PlaceMood = mood;
        var search = new LocationDataSearch(_places, new OwnSites());
        Assert.Equal([Reef], await search.GetLocationsWithNameAsync("Dahab"));
        Assert.True(search.IsPlaceSearchSilent);
        Assert.Contains("PositionStackFramework has not answered", string.Join('\n', _log.Lines));
        Assert.DoesNotContain(MapServer.Key, string.Join('\n', _log.Lines));

        _server.PlaceMood = ServerMood.Good;
        Assert.Equal(["Dahab Reef", "Dahab"], (await search.GetLocationsWithNameAsync("Dahab")).Select(place => place.Name));
        Assert.False(search.IsPlaceSearchSilent);
        Assert.Equal([Reef], await search.GetLocationsWithNameAsync("Dahab", new() { Geocoding = false }));
        Assert.Equal(["Dahab"], (await search.GetLocationsWithNameAsync("Dahab", new() { DiveSites = false })).Select(place => place.Name));
        Assert.Equal(3, _server.Requests.Count);
    }

    private sealed class OwnSites : IWantAGeolocation
    {
        public Task<IReadOnlyList<GeolocationSite>> GetLocationsWithName(string targetName, string languageCode) => Task.FromResult<IReadOnlyList<GeolocationSite>>([Reef]);

        public Task<IReadOnlyList<GeolocationSite>> GetLocationsForCoordinates(GPSCoordinates coordinates, string languageCode)
            => Task.FromResult<IReadOnlyList<GeolocationSite>>([Reef]);
    }
}
