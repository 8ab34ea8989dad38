namespace Corvane.Dives;

/// <summary>Dive sites and places as the diver reads and searches them.</summary>
public static class GeolocationSiteUtil
{
    public static string CreateUniqueGeoSiteId() => Guid.NewGuid().ToString();

    /// <summary>"Blue Hole, Dahab, EG".</summary>
    public static string GetAssembledLocationDetails(GeolocationSite site)
        => string.IsNullOrEmpty(site.CountryCode) ? GetAssembledNameAndLoc(site) : $"{GetAssembledNameAndLoc(site)}, {DisplayText.Beginning(site.CountryCode)}";

    /// <summary>"Blue Hole, Dahab".</summary>
    public static string GetAssembledNameAndLoc(GeolocationSite site) => DivePlace.Join(site.Name, site.Location);

    /// <summary>"Blue Hole", or where it is as long as it has no name.</summary>
    public static string GetNameOrPosition(GeolocationSite site)
        => string.IsNullOrWhiteSpace(site.Name) ? GeocoordinateHelperUtil.ConvertCoordinatesToString(site.Position) : DisplayText.Beginning(site.Name);

    /// <summary>A place known by its position alone, which also serves as its name.</summary>
    public static GeolocationSite ConvertCoordinatesIntoBlankSite(GPSCoordinates position) => new()
    {
        Name = GeocoordinateHelperUtil.ConvertCoordinatesToString(position),
        Latitude = position.Latitude,
        Longitude = position.Longitude,
    };

    /// <summary>The sites that have the text in their name, location or country.</summary>
    public static IEnumerable<GeolocationSite> PerformSubstringFilter(IEnumerable<GeolocationSite> sites, string target)
        => sites.Where(site => new[] { site.Name, site.Location, site.Country, site.CountryCode }.Any(text => text.IsFoundBy(target)));
}
