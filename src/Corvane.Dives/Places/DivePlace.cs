namespace Corvane.Dives;

/// <summary>
/// Where a dive was, for the diver to read. Lists show the dive site; what tells of the single dive shows what the diver wrote
/// about it, and the site only when that is nothing. A name that the diver typed is never hidden by one that they have not.
/// </summary>
public static class DivePlace
{
    /// <summary>The dive site that a dive shows, if any. Whoever knows the diver's sites installs it; any thread may ask.</summary>
    public static Func<DiveLog, GeolocationSite?> FindSite { get; set; } = _ => null;

    /// <summary>"Blue Hole, Dahab", for the table, the cards and whatever else stands for the dive among others.</summary>
    public static string InList(DiveLog dive) => FindSite(dive) is { } site && GeolocationSiteUtil.GetAssembledNameAndLoc(site) is { Length: > 0 } name
        && (site.IsNamedByDiver || string.IsNullOrWhiteSpace(dive.DiveLogDetails?.Site?.Value))
        ? name
        : Join(dive.DiveLogDetails?.Site?.Value, dive.DiveLogDetails?.Location?.Value) is { Length: > 0 } written ? written : DescribeEntryPoint(dive);

    /// <summary>"Blue Hole, Dahab", beside the dive itself.</summary>
    public static string InTitle(DiveLog dive) => Join(SiteOf(dive), LocationOf(dive)) is { Length: > 0 } place ? place : DescribeEntryPoint(dive);

    /// <summary>"Blue Hole".</summary>
    public static string? SiteOf(DiveLog dive) => HasTexts(dive.DiveLogDetails) ? dive.DiveLogDetails.Site?.Value : FindSite(dive)?.Name;

    /// <summary>"Dahab".</summary>
    public static string? LocationOf(DiveLog dive) => HasTexts(dive.DiveLogDetails) ? dive.DiveLogDetails.Location?.Value : FindSite(dive)?.Location;

    /// <summary>The names that there are, with commas: "Dahab, Egypt".</summary>
    public static string Join(params string?[] names) => string.Join(", ", names.Where(name => !string.IsNullOrWhiteSpace(name)).Select(name => DisplayText.Beginning(name)));

    /// <summary>The texts belong together: half a place is not filled up with half of another.</summary>
    private static bool HasTexts(DiveLogDetails? details)
        => !string.IsNullOrWhiteSpace(details?.Site?.Value) || !string.IsNullOrWhiteSpace(details?.Location?.Value);

    private static string DescribeEntryPoint(DiveLog dive)
        => dive.DiveLogDetails?.GetEntryPoint() is { } entry && GeocoordinateHelperUtil.IsPosition(entry.Latitude, entry.Longitude)
            ? GeocoordinateHelperUtil.ConvertCoordinatesToString(entry.Position)
            : "";
}
