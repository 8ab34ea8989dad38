using Corvane.Dives;

namespace Corvane.LogBook.DiveSites;

/// <summary>Knows dive sites.</summary>
public interface IWantADiveSite
{
    GeolocationSite? GetDiveSiteWithID(string siteID);

    /// <summary>
    /// Finds the sites inside an area, but not those on its edges. An area across longitude 180 has to be asked for in two parts; sites on
    /// that line are found.
    /// </summary>
    Task<IReadOnlyList<GeolocationSite>> GetAllSitesWithinRange(GPSCoordinates minCoordinates, GPSCoordinates maxCoordinates, string languageCode);
}
