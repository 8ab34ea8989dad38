using Corvane.Dives;

namespace Corvane.LogBook.DiveSites;

/// <summary>Knows dive sites.</summary>
public interface IWantADiveSite
{
    GeolocationSite? GetDiveSiteWithID(string siteID);

    /// <summary>Those between two latitudes and two longitudes, but not on them. Across longitude 180 these are two ranges, which have the sites on that line.</summary>
    Task<IReadOnlyList<GeolocationSite>> GetAllSitesWithinRange(GPSCoordinates minCoordinates, GPSCoordinates maxCoordinates, string languageCode);
}
