namespace Corvane.Dives;

/// <summary>
/// Where a dive was, for the diver to read. Lists and titles show the dive site, paper and exports what the diver wrote about the
/// place, and the site only when that is nothing. A name that the diver typed always comes before one from elsewhere.
/// </summary>
public static class DivePlace
{
    /// <summary>Finds a dive's site, if it has one. Set by whoever knows the diver's sites; any thread may call it.</summary>
    public static Func<DiveLog, GeolocationSite?> FindSite { get; set; } = _ => null;

    /// <summary>"Blue Hole, Dahab", for lists of dives and the title of a single one.</summary>
    public static string InList(DiveLog dive) => FindSite(dive) is { } site && GeolocationSiteUtil.GetAssembledNameAndLoc(site) is { Length: > 0 } name
        && (site.IsNamedByDiver || string.IsNullOrWhiteSpace(dive.DiveLogDetails?.Site?.Value))
        ? name
        : Join(dive.DiveLogDetails?.Site?.Value, dive.DiveLogDetails?.Location?.Value) is { Length: > 0 } written ? written : DescribeEntryPoint(dive);

    /// <summary>"Blue Hole".</summary>
    public static string? SiteOf(DiveLog dive) => HasTexts(dive.DiveLogDetails) ? dive.DiveLogDetails.Site?.Value : FindSite(dive)?.Name;

    /// <summary>"Dahab".</summary>
    public static string? LocationOf(DiveLog dive) => HasTexts(dive.DiveLogDetails) ? dive.DiveLogDetails.Location?.Value : FindSite(dive)?.Location;

    /// <summary>The names that there are, with commas and each once: "Dahab, Egypt".</summary>
    public static string Join(params string?[] names)
        => string.Join(", ", names.Where(name => !string.IsNullOrWhiteSpace(name)).Select(name => DisplayText.Beginning(name)).Distinct());

    /// <summary>Whether the diver wrote about the place. One text is enough: the dive site doesn't fill in the other.</summary>
    private static bool HasTexts(DiveLogDetails? details)
        => !string.IsNullOrWhiteSpace(details?.Site?.Value) || !string.IsNullOrWhiteSpace(details?.Location?.Value);

    private static string DescribeEntryPoint(DiveLog dive)
        => dive.DiveLogDetails?.GetEntryPoint() is { } entry && GeocoordinateHelperUtil.IsPosition(entry.Latitude, entry.Longitude)
            ? GeocoordinateHelperUtil.ConvertCoordinatesToString(entry.Position)
            : "";
}
