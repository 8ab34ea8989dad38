using Corvane.Dives;
using Corvane.LogBook.Uddf;

namespace Corvane.LogBook.DiveSites;

/// <summary>Dive sites as they are stored, and as they travel in UDDF files.</summary>
internal static class DiveSiteMapper
{
    public static dive_site MapSiteToSaveModel(GeolocationSite site) => new()
    {
        Guid = site.UniqueId,
        GeoHash = site.GeoHash,
        Name = site.Name,
        Location = site.Location,
        Region = site.Region,
        Country = site.Country,
        CountryCode = site.CountryCode,
        Latitude = site.Latitude,
        Longitude = site.Longitude,
        // A new row was created at -1, so that 0 is later: see IsNamedByDiver.
        UnixTimeStamps = site.IsNamedByDiver ? new() { [nameof(dive_site.Name)] = 0 } : [],
    };

    /// <summary>A name that is newer than the site itself is the diver's. Other installations go by this rule, too.</summary>
    public static bool IsNamedByDiver(dive_site row) => (row.UnixTimeStamps ?? []).TryGetValue(nameof(dive_site.Name), out var named) && named > row.CreatedAt;

    /// <summary>Leaves out those without an id, as only a file from elsewhere may have them. No dive could name such a site.</summary>
    public static IReadOnlyList<GeolocationSite> MapSaveModelsToSites(IEnumerable<dive_site> rows) =>
    [
        .. rows.Where(row => !string.IsNullOrEmpty(row.Guid)).Select(row => new GeolocationSite
        {
            UniqueId = row.Guid!,
            Name = row.Name,
            Location = row.Location,
            Region = row.Region,
            Country = row.Country,
            CountryCode = row.CountryCode,
            Latitude = row.Latitude,
            Longitude = row.Longitude,
            IsNamedByDiver = IsNamedByDiver(row),
        }),
    ];

    public static GeolocationSite FromUddf(UddfSite site) => new()
    {
        UniqueId = site.Id,
        Name = site.Name,
        Location = site.Location,
        Region = site.Region,
        Country = site.Country,
        Latitude = site.Latitude,
        Longitude = site.Longitude,
    };
}
