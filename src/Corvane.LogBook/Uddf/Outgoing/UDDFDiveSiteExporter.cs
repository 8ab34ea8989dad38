using Corvane.Dives;

namespace Corvane.LogBook.Uddf;

/// <summary>Where a dive was, as its details say. It is written as a stored site only when that has the same name and location.</summary>
internal sealed class UDDFDiveSiteExporter
{
    private readonly GeolocationSite? _stored;
    private readonly string _name;
    private readonly string _location;
    private readonly GPSCoordinates? _position;

    public UDDFDiveSiteExporter(DiveLog dive)
    {
        var (site, entry) = (DivePlace.FindSite(dive), dive.DiveLogDetails.GetEntryPoint());
        (_name, _location) = (DivePlace.SiteOf(dive) ?? "", DivePlace.LocationOf(dive) ?? "");
        // Where the diver typed only a town, other programs would have a place without a name.
        if (string.IsNullOrWhiteSpace(_name)) _name = site?.Name ?? "";
        else if (string.IsNullOrWhiteSpace(_location) && _name == site?.Name) _location = site.Location ?? "";
        // Dives at one site all get its position, so that they are at one site again when they are imported.
        if (site is not null && GeocoordinateHelperUtil.IsPosition(site.Latitude, site.Longitude)) _position = site.Position;
        else if (entry is not null && GeocoordinateHelperUtil.IsPosition(entry.Latitude, entry.Longitude)) _position = entry.Position;
        // Another name under the stored site's id would rename the site for all its dives.
        if (site is not null && _name == (site.Name ?? "") && _location == (site.Location ?? "")) _stored = site;
    }

    public bool IsKnown => _position is not null || _name.Length + _location.Length > 0;

    /// <summary>The id of the stored site, else one made of name and location.</summary>
    public string GetDiveSiteID() => _stored?.UniqueId ?? $"{_name} : {_location}";

    public siteType CreateSiteType(string id) => new()
    {
        id = id,
        name = _name,
        geography = new()
        {
            location = _location,
            // With an address but no position, older installations lose the site's name.
            address = _stored is not null && _position is not null ? new() { country = _stored.Country, province = _stored.Region } : null,
            latitude = _position?.Latitude,
            longitude = _position?.Longitude,
        },
    };
}
