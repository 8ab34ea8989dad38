using Corvane.Dives;

namespace Corvane.LogBook.DiveSites;

/// <summary>
/// Dive sites that come with the application and belong to nobody. There are none yet: only the folder is made in which they will
/// be, beside the tiles of the map.
/// </summary>
internal sealed class CVIDiveSites : IWantAGeolocation, IWantADiveSite
{
    private readonly NullGeolocationSearch _source = new();

    public CVIDiveSites(string databasePath) => Directory.CreateDirectory(databasePath);

    public async Task<IReadOnlyList<GeolocationSite>> GetLocationsWithName(string targetName, string languageCode)
        => Tag(await _source.GetLocationsWithName(targetName, languageCode));

    public async Task<IReadOnlyList<GeolocationSite>> GetLocationsForCoordinates(GPSCoordinates coordinates, string languageCode)
        => Tag(await _source.GetLocationsForCoordinates(coordinates, languageCode));

    public GeolocationSite? GetDiveSiteWithID(string siteID) => _source.GetDiveSiteWithID(siteID);

    public async Task<IReadOnlyList<GeolocationSite>> GetAllSitesWithinRange(GPSCoordinates minCoordinates, GPSCoordinates maxCoordinates, string languageCode)
        => Tag(await _source.GetAllSitesWithinRange(minCoordinates, maxCoordinates, languageCode));

    private static IReadOnlyList<GeolocationSite> Tag(IReadOnlyList<GeolocationSite> sites) => [.. sites.Select(site => site with { IsReadOnly = true })];
}
