using Corvane.Dives;

namespace Corvane.LogBook.DiveSites;

/// <summary>Finds the dive site of a point, or makes one with the name that the place search has for it.</summary>
/// <param name="places">None where the deployment has no place search.</param>
internal sealed class WaypointDiveSiteGenerator(DiveSiteRepository diveSites, IWantAGeolocation? places)
{
    private const string LanguageCode = "en";

    /// <summary>A new site lies beside the entry point from which it was made, so that the map shows both.</summary>
    private const float MetersBeside = 20;

    /// <summary>The nearest of the sites around a point.</summary>
    public async Task<GeolocationSite?> FindDiveSite(GPSCoordinates position)
        => GeocoordinateHelperUtil.GetClosestSiteToTarget(position, await diveSites.GetLocationsForCoordinates(position, LanguageCode));

    /// <summary>A site for an entry point, which is not stored yet. None when there is no place around it.</summary>
    /// <exception cref="Exception">The place search gives no answer.</exception>
    public Task<GeolocationSite?> NameDiveSiteBeside(GPSCoordinates entry)
        => NameDiveSite(GeocoordinateHelperUtil.ShiftCoordinates(entry, MetersBeside, MetersBeside));

    /// <inheritdoc cref="NameDiveSiteBeside"/>
    public async Task<GeolocationSite?> NameDiveSite(GPSCoordinates position)
    {
        if (places is null) return null;
        var named = (await places.GetLocationsForCoordinates(position, LanguageCode)).Where(place => !string.IsNullOrWhiteSpace(place.Name));
        return GeocoordinateHelperUtil.GetClosestSiteToTarget(position, named) is { } place ? ConvertGeoSiteToDiveSite(position, place) : null;
    }

    /// <summary>The texts of the place, at the given position.</summary>
    public static GeolocationSite ConvertGeoSiteToDiveSite(GPSCoordinates position, GeolocationSite place) => place with
    {
        UniqueId = GeolocationSiteUtil.CreateUniqueGeoSiteId(),
        Latitude = position.Latitude,
        Longitude = position.Longitude,
        // The place may be a whole town, but a dive site is a point.
        BoundingBox = null,
    };
}
