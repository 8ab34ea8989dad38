using Corvane.Dives;

namespace Corvane.LogBook.DiveSites;

/// <summary>
/// What the search bar of the map finds while the diver types: a place by its name or its coordinates. The diver's own dive sites
/// come at once, other places when the typing pauses. Lives on the main thread.
/// </summary>
public sealed class GeolocationSearch(LocationDataSearch search)
{
    /// <summary>Shorter texts are looked for among the diver's own sites alone.</summary>
    private const int ShortestPlaceName = 3;
    private static readonly TimeSpan TypingPause = TimeSpan.FromMilliseconds(300);

    /// <summary>Number of the newest search. What an older one finds later is not shown any more.</summary>
    private int _number;

    /// <summary>There are other <see cref="Results"/>, or other sources.</summary>
    public event Action? Changed;

    public IReadOnlyList<GeolocationSite> Results { get; private set; } = [];

    /// <summary>Key of the text that says why there are no results; empty when there are some or nothing is searched for.</summary>
    public string Hint { get; private set; } = "";

    /// <summary>Whether the public place search is asked.</summary>
    public bool Geocoding { get; private set; } = true;

    /// <summary>The diver's own dive sites are looked through.</summary>
    public bool DiveSites { get; private set; } = true;

    /// <summary>Place search and dive sites are never both off: switching one off switches the other on.</summary>
    public void SetGeocoding(bool isOn) => SetSources(isOn, DiveSites || !isOn);

    /// <inheritdoc cref="SetGeocoding"/>
    public void SetDiveSites(bool isOn) => SetSources(Geocoding || !isOn, isOn);

    /// <summary>For every change of the text. Ends with this search, which may not be the newest any more.</summary>
    public async Task RunNewSearchOnInput(string text)
    {
        var number = ++_number;
        text = text.Trim().ToLowerInvariant();
        var position = IsCoordinates(text) ? GeocoordinateHelperUtil.GetCoordinatesFromString(text) : (GPSCoordinates?)null;
        if (text.Length == 0 || position == default(GPSCoordinates))
        {
            Show([]);
            return;
        }

        IReadOnlyList<GeolocationSite> found = position is { } typed ? [GeolocationSiteUtil.ConvertCoordinatesIntoBlankSite(typed)] : [];
        if (DiveSites) found = [.. found, .. await Ask(text, position, geocoding: false)];
        if (number != _number) return;
        if (Geocoding && text.Length >= ShortestPlaceName)
        {
            // While the place search is asked, the results of the former text are better than none.
            if (found.Count > 0) Show(found);
            await MachinePorts.MainLoop.Delay(TypingPause);
            if (number != _number) return;
            found = [.. found, .. await Ask(text, position, geocoding: true)];
            if (number != _number) return;
        }

        Show(found, text.Length < ShortestPlaceName ? "" : search.IsPlaceSearchSilent && Geocoding ? "gps/search_no_answer" : "gps/search_no_place");
    }

    /// <summary>The diver has taken a result, or goes elsewhere.</summary>
    public void Clear()
    {
        _number++;
        Show([]);
    }

    /// <summary>Whether the text has only digits, punctuation and blanks. With a degree sign it counts as a name.</summary>
    private static bool IsCoordinates(string text)
        => text.All(character => char.IsNumber(character) || char.IsPunctuation(character) || char.IsSeparator(character));

    private void SetSources(bool geocoding, bool diveSites)
    {
        (Geocoding, DiveSites) = (geocoding, diveSites);
        Changed.Raise();
    }

    private Task<IReadOnlyList<GeolocationSite>> Ask(string text, GPSCoordinates? position, bool geocoding)
    {
        var options = new LocationDataSearchOptions
        {
            LanguageCode = LocalizeHelper.CurrentCulture.TwoLetterISOLanguageName,
            Geocoding = geocoding,
            DiveSites = !geocoding,
        };
        return position is { } typed ? search.GetLocationsForCoordinatesAsync(typed, options) : search.GetLocationsWithNameAsync(text, options);
    }

    private void Show(IReadOnlyList<GeolocationSite> results, string hint = "")
    {
        (Results, Hint) = (results, results.Count > 0 ? "" : hint);
        Changed.Raise();
    }
}
