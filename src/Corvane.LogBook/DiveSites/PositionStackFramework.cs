using System.Globalization;
using System.Text;
using Corvane.Dives;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Corvane.LogBook.DiveSites;

/// <summary>The public place search: one request for a question, and four places at most for an answer.</summary>
/// <param name="address">Of the service, without a slash at its end.</param>
/// <param name="cancellation">Ends questions that wait for their answer, too.</param>
internal sealed class PositionStackFramework(string address, string apiKey, CancellationToken cancellation = default) : IWantAGeolocation
{
    private const int QueryLimit = 4;
    private const int LongestAnswer = 1_000_000;
    private static readonly TimeSpan LongestWait = TimeSpan.FromSeconds(30);

    /// <summary>None where the deployment has no place search.</summary>
    public static PositionStackFramework? OfDeployment(CancellationToken cancellation = default)
        => MapServices.HasPlaceSearch ? new(MapServices.PlaceSearch, MapServices.PlaceSearchKey, cancellation) : null;

    public Task<IReadOnlyList<GeolocationSite>> GetLocationsWithName(string targetName, string languageCode)
        => FirePayloadWebRequest(GetURLForQuery(targetName, languageCode, reverseGeocode: false));

    public Task<IReadOnlyList<GeolocationSite>> GetLocationsForCoordinates(GPSCoordinates coordinates, string languageCode)
        => FirePayloadWebRequest(GetURLForQuery(
            string.Create(CultureInfo.InvariantCulture, $"{coordinates.Latitude:F5},{coordinates.Longitude:F5}"), languageCode, reverseGeocode: true));

    internal static IReadOnlyList<GeolocationSite> ConvertModelToGPSSearchResult(IEnumerable<PSGeocodingModel> places) =>
    [
        .. places.Select(place => new GeolocationSite
        {
            Name = place.Name,
            Region = place.Region,
            Country = place.Country,
            CountryCode = place.CountryCode,
            Latitude = GeocoordinateHelperUtil.ConvertCoordinateStringToValue(place.Latitude),
            Longitude = GeocoordinateHelperUtil.ConvertCoordinateStringToValue(place.Longitude),
            BoundingBox = place.BoxModule is [var west, var south, var east, var north] ? new BoundingBox(south, west, north, east) : null,
        }),
    ];

    /// <exception cref="JsonException">This is no answer of the place search.</exception>
    internal static IReadOnlyList<PSGeocodingModel> GetParsedGeocodingData(string text)
    {
        if (text.Length == 0) return [];
        if (JObject.Parse(text)["data"] is not JArray places) throw new JsonException("The answer of the place search has no places.");
        return [.. places.Where(place => place.HasValues).Select(Read).OfType<PSGeocodingModel>()];
    }

    internal Uri GetURLForQuery(string queryString, string languageCode, bool reverseGeocode) => new(
        $"{address}/{(reverseGeocode ? "reverse" : "forward")}?access_key={apiKey}&query={Uri.EscapeDataString(queryString)}"
        + $"&limit={QueryLimit}&language={Uri.EscapeDataString(languageCode)}&bbox_module=1");

    private static PSGeocodingModel? Read(JToken place)
    {
        try
        {
            return place.ToObject<PSGeocodingModel>();
        }
        catch (Exception ex) when (ex is JsonException or FormatException or OverflowException or ArgumentException)
        {
            LogManager.Trace($"PositionStackFramework failed to deserialize result: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            return null;
        }
    }

    /// <summary>Fails when there is no answer. When no place is found, the list is empty.</summary>
    private async Task<IReadOnlyList<GeolocationSite>> FirePayloadWebRequest(Uri request)
    {
        var answer = await Web.Fetch(request, LongestAnswer, cancellation: cancellation, longest: LongestWait);
        return ConvertModelToGPSSearchResult(GetParsedGeocodingData(Encoding.UTF8.GetString(answer)));
    }
}
