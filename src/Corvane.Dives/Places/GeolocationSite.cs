using Newtonsoft.Json;

namespace Corvane.Dives;

/// <summary>A dive site of the diver, or another place. It never changes: an edit makes a copy, which is then stored.</summary>
public sealed record GeolocationSite
{
    private const int GeoHashLength = 7;

    /// <summary>The id by which dives refer to their site. Empty for a place that is no dive site.</summary>
    public string UniqueId { get; init; } = "";

    public string? Name { get; init; }

    /// <summary>The town, for example.</summary>
    public string? Location { get; init; }

    public string? Region { get; init; }
    public string? Country { get; init; }
    public string? CountryCode { get; init; }
    public double Latitude { get; init; }
    public double Longitude { get; init; }

    /// <summary>See <see cref="GeoHasher"/>.</summary>
    public string GeoHash => GeoHasher.Encode(Position.Latitude, Position.Longitude, GeoHashLength);

    /// <summary>The stored position, brought into the valid ranges.</summary>
    [JsonIgnore]
    public GPSCoordinates Position => new(Latitude, Longitude);

    /// <summary>The extent of a place that is more than a point, such as a town. Never stored.</summary>
    [JsonIgnore]
    public BoundingBox? BoundingBox { get; init; }

    [JsonIgnore]
    public bool IsDiveSite => UniqueId.Length > 0;

    /// <summary>Whether the diver chose the name. Otherwise the place search may have given it, or it came with the site.</summary>
    [JsonIgnore]
    public bool IsNamedByDiver { get; init; }

    /// <summary>The site comes from others: the diver can neither change nor delete it. Never stored.</summary>
    [JsonIgnore]
    public bool IsReadOnly { get; init; }
}
