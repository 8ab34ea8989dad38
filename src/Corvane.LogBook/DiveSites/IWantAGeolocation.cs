using Corvane.Dives;

namespace Corvane.LogBook.DiveSites;

/// <summary>Knows places. The language code, "en" for example, says how their names should be written, where there is a choice.</summary>
public interface IWantAGeolocation
{
    Task<IReadOnlyList<GeolocationSite>> GetLocationsWithName(string targetName, string languageCode);

    /// <summary>Finds the places around a position.</summary>
    Task<IReadOnlyList<GeolocationSite>> GetLocationsForCoordinates(GPSCoordinates coordinates, string languageCode);
}
