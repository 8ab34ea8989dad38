using Corvane.Dives;

namespace Corvane.LogBook.DiveSites;

/// <summary>Knows no places and no dive sites.</summary>
internal sealed class NullGeolocationSearch : IWantAGeolocation, IWantADiveSite
{
    private static readonly Task<IReadOnlyList<GeolocationSite>> Nothing = Task.FromResult<IReadOnlyList<GeolocationSite>>([]);

    public Task<IReadOnlyList<GeolocationSite>> GetLocationsWithName(string targetName, string languageCode) => Nothing;

    public Task<IReadOnlyList<GeolocationSite>> GetLocationsForCoordinates(GPSCoordinates coordinates, string languageCode) => Nothing;

    public GeolocationSite? GetDiveSiteWithID(string siteID) => null;

    public Task<IReadOnlyList<GeolocationSite>> GetAllSitesWithinRange(GPSCoordinates minCoordinates, GPSCoordinates maxCoordinates, string languageCode) => Nothing;
}
