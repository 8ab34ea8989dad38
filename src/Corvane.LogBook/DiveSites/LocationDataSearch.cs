using Corvane.Dives;

namespace Corvane.LogBook.DiveSites;

/// <summary>Looks for a place in the diver's dive sites and in the public place search at the same time.</summary>
/// <param name="geocodingFramework">None where the deployment has no place search.</param>
public sealed class LocationDataSearch(IWantAGeolocation? geocodingFramework, IWantAGeolocation? diveSiteRepository)
{
    private static readonly LocationDataSearchOptions Everywhere = new();

    /// <summary>Asks the place search of the deployment.</summary>
    public LocationDataSearch(DiveSiteRepository diveSites)
        : this(PositionStackFramework.OfDeployment(), diveSites)
    {
    }

    /// <summary>The public place search has given no answer when it was asked last.</summary>
    public bool IsPlaceSearchSilent { get; private set; }

    /// <summary>Dive sites come first.</summary>
    public Task<IReadOnlyList<GeolocationSite>> GetLocationsWithNameAsync(string name, LocationDataSearchOptions? options = null)
        => Ask(options ?? Everywhere, (source, language) => source.GetLocationsWithName(name, language));

    /// <summary>What is around a position, dive sites first.</summary>
    public Task<IReadOnlyList<GeolocationSite>> GetLocationsForCoordinatesAsync(GPSCoordinates coordinates, LocationDataSearchOptions? options = null)
        => Ask(options ?? Everywhere, (source, language) => source.GetLocationsForCoordinates(coordinates, language));

    /// <summary>A source that fails has no places; what the others have found is shown.</summary>
    private async Task<IReadOnlyList<GeolocationSite>> Answer(IWantAGeolocation source, Func<Task<IReadOnlyList<GeolocationSite>>> search)
    {
        try
        {
            var places = await search();
            if (source == geocodingFramework) IsPlaceSearchSilent = false;
            return places;
        }
        catch (Exception ex)
        {
            if (source == geocodingFramework) IsPlaceSearchSilent = true;
            LogManager.Trace($"{source.GetType().Name} has not answered: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            return [];
        }
    }

    private async Task<IReadOnlyList<GeolocationSite>> Ask(
        LocationDataSearchOptions options, Func<IWantAGeolocation, string, Task<IReadOnlyList<GeolocationSite>>> search)
    {
        IWantAGeolocation?[] sources = [options.DiveSites ? diveSiteRepository : null, options.Geocoding ? geocodingFramework : null];
        var answers = await Task.WhenAll(sources.OfType<IWantAGeolocation>().Select(source => Answer(source, () => search(source, options.LanguageCode))));
        return [.. answers.SelectMany(places => places)];
    }
}
