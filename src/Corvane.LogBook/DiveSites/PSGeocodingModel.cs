using Newtonsoft.Json;

namespace Corvane.LogBook.DiveSites;

/// <summary>A place as the place search answers it. Numbers come as texts, too.</summary>
internal sealed class PSGeocodingModel
{
    [JsonProperty("latitude")]
    public string Latitude { get; set; } = "";

    [JsonProperty("longitude")]
    public string Longitude { get; set; } = "";

    [JsonProperty("name")]
    public string Name { get; set; } = "";

    [JsonProperty("region")]
    public string Region { get; set; } = "";

    [JsonProperty("country")]
    public string Country { get; set; } = "";

    [JsonProperty("country_code")]
    public string CountryCode { get; set; } = "";

    /// <summary>West, south, east and north; empty for a place that is a point.</summary>
    [JsonProperty("bbox_module")]
    public double[]? BoxModule { get; set; }
}
