using Corvane.Dives;

namespace Corvane.LogBook.Uddf;

/// <summary>Where a dive was: a stored site, or what the dive itself says.</summary>
internal sealed class UDDFDiveSiteExporter
{
    private readonly UddfSite? _stored;
    private readonly string _name;
    private readonly string _location;
    private readonly MapWaypoint? _entry;

    /// <param name="findSite">Gives the stored site with an id.</param>
    public UDDFDiveSiteExporter(DiveLog dive, Func<string, UddfSite?> findSite)
    {
        (_name, _location) = (dive.DiveLogDetails.Site.Value ?? "", dive.DiveLogDetails.Location.Value ?? "");
        _entry = dive.DiveLogDetails.GetEntryPoint();
        _stored = _entry?.LinkRefID is { Length: > 0 } id ? findSite(id) : null;
        if (_entry is not null && !GeocoordinateHelperUtil.IsPosition(_entry.Latitude, _entry.Longitude)) _entry = null;
    }

    public bool IsKnown => _stored is not null || _entry is not null || _name.Length + _location.Length > 0;

    /// <summary>What its id should be.</summary>
    public string GetDiveSiteID() => _stored?.Id ?? $"{_name} : {_location}";

    public siteType CreateSiteType(string id)
    {
        if (_stored is null)
        {
            var place = new geographyType { location = _location, latitude = _entry?.Latitude, longitude = _entry?.Longitude };
            return new() { id = id, name = _name, geography = place };
        }

        var isPlace = GeocoordinateHelperUtil.IsPosition(_stored.Latitude, _stored.Longitude);
        return new()
        {
            id = id,
            name = _stored.Name,
            geography = new()
            {
                // A dive without a place of its own shows that of the site.
                location = _name.Length + _location.Length > 0 ? _location : _stored.Location,
                // With an address but no position, older installations lose the site's name.
                address = isPlace ? new() { country = _stored.Country, province = _stored.Region } : null,
                latitude = isPlace ? _stored.Latitude : null,
                longitude = isPlace ? _stored.Longitude : null,
            },
        };
    }
}
