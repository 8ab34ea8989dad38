using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using Corvane.Dives;

namespace Corvane.LogBook.Uddf;

/// <summary>The dive sites of a document that lie somewhere on the map.</summary>
internal static class UDDFDiveSiteImporter
{
    /// <summary>The sites by their ids, as <see cref="GetEntryPoint"/> gives them.</summary>
    public static IReadOnlyDictionary<string, UddfSite> GetSites(uddf document)
        => (document.divesite?.site ?? []).Select(GetSite).OfType<UddfSite>().DistinctBy(site => site.Id).ToDictionary(site => site.Id);

    /// <summary>Where the dive began, with the id of the site if this has a name.</summary>
    public static MapWaypoint? GetEntryPoint(siteType site) => GetPosition(site) is var (latitude, longitude)
        ? new(latitude, longitude, string.IsNullOrWhiteSpace(site.name) ? "" : GetId(site, latitude, longitude))
        : null;

    private static UddfSite? GetSite(siteType site)
    {
        if (GetEntryPoint(site) is not { LinkRefID: { Length: > 0 } id } point) return null;
        var place = site.geography!;
        return new(id, site.name!.Trim(), point.Latitude, point.Longitude)
        {
            Location = place.location?.Trim() ?? "",
            Region = place.address?.province ?? "",
            Country = place.address?.country ?? "",
        };
    }

    private static (double Latitude, double Longitude)? GetPosition(siteType site)
        => site.geography is { latitude: { } latitude, longitude: { } longitude } && GeocoordinateHelperUtil.IsPosition(latitude, longitude)
            ? (latitude, longitude)
            : null;

    /// <summary>
    /// "site1" may be another place in every file. Such a site gets an id from its name and position, so that it is the same
    /// one whenever and wherever it comes in.
    /// </summary>
    private static string GetId(siteType site, double latitude, double longitude)
    {
        if (Guid.TryParse(site.id, out _)) return site.id!;
        var place = string.Create(CultureInfo.InvariantCulture, $"{site.name!.Trim()}|{latitude:F6}|{longitude:F6}");
        return new Guid(SHA256.HashData(Encoding.UTF8.GetBytes(place)).AsSpan(0, 16)).ToString();
    }
}
