namespace Corvane.LogBook.DiveSites;

/// <summary>Dive sites as the diver reads them.</summary>
public static class GeolocationSiteUtil
{
    /// <summary>"Blue Hole, Dahab".</summary>
    public static string GetAssembledNameAndLoc(GeolocationSite site) => string.IsNullOrEmpty(site.Location) ? site.Name ?? "" : $"{site.Name}, {site.Location}";
}
