using Corvane.Dives;

namespace Corvane.LogBook.DiveSites;

/// <summary>A dive site of the diver, or another place.</summary>
public sealed record GeolocationSite
{
    private const int GeoHashLength = 7;

    /// <summary>By which dives name their site. Empty for a place that is not stored.</summary>
    public string UniqueId { get; init; } = "";

    public string? Name { get; init; }

    /// <summary>The town, for example.</summary>
    public string? Location { get; init; }

    public string? Region { get; init; }
    public string? Country { get; init; }
    public string? CountryCode { get; init; }
    public double Latitude { get; init; }
    public double Longitude { get; init; }

    /// <summary>Within its ranges, whatever is stored.</summary>
    public GPSCoordinates Position => new(Latitude, Longitude);

    /// <summary>See <see cref="GeoHasher"/>.</summary>
    public string GeoHash => GeoHasher.Encode(Position.Latitude, Position.Longitude, GeoHashLength);
}
