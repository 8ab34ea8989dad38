using Corvane.SyncFramework;
using Newtonsoft.Json;

namespace Corvane.LogBook.DiveSites;

/// <summary>A dive site as it is stored: <see cref="Corvane.Dives.GeolocationSite"/> under the same names.</summary>
internal sealed class dive_site : SyncableObject
{
    [PrimaryKey, NotNull, OrreryId, SyncId("guid"), JsonProperty("guid"), SyncProperty("guid")]
    public string? Guid { get; set; }

    public string? GeoHash { get; set; }
    public string? Name { get; set; }
    public string? Location { get; set; }
    public string? Region { get; set; }
    public string? Country { get; set; }
    public string? CountryCode { get; set; }
    public double Latitude { get; set; }
    public double Longitude { get; set; }
}
