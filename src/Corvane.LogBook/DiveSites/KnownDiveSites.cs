using System.Collections.Concurrent;
using Corvane.Dives;

namespace Corvane.LogBook.DiveSites;

/// <summary>All dive sites of a log book at one moment. They never change, and any thread may search them.</summary>
internal sealed class KnownDiveSites
{
    private readonly Dictionary<string, GeolocationSite> _byId;
    private readonly Lazy<ILookup<string, GeolocationSite>> _byCell;
    private readonly ConcurrentDictionary<GPSCoordinates, GeolocationSite?> _nearest = new();

    /// <param name="sites">Of those with the same id the last one counts, in the place of the first.</param>
    public KnownDiveSites(IEnumerable<GeolocationSite> sites)
    {
        var ordered = new OrderedDictionary<string, GeolocationSite>();
        foreach (var site in sites) ordered[site.UniqueId] = site;
        All = [.. ordered.Values];
        _byId = All.ToDictionary(site => site.UniqueId);
        _byCell = new(() => All.ToLookup(site => site.GeoHash));
    }

    public static KnownDiveSites None { get; } = new([]);

    public IReadOnlyList<GeolocationSite> All { get; }

    public GeolocationSite? Find(string id) => _byId.GetValueOrDefault(id);

    /// <summary>Those in the cell of the position, some 150 metres wide, and in the eight cells around it.</summary>
    public IEnumerable<GeolocationSite> FindAround(GPSCoordinates position)
    {
        if (All.Count == 0) return [];
        var cell = new GeolocationSite { Latitude = position.Latitude, Longitude = position.Longitude }.GeoHash;
        return GeoHasher.GetNeighbors(cell).Prepend(cell).SelectMany(hash => _byCell.Value[hash]);
    }

    /// <summary>The site to which a point belongs that names none, or one that nobody knows.</summary>
    public GeolocationSite? FindNearest(GPSCoordinates position)
        => _nearest.GetOrAdd(position, target => GeocoordinateHelperUtil.GetClosestSiteToTarget(target, FindAround(target)));

    /// <summary>Those that have each word in their name, location or country.</summary>
    public IEnumerable<GeolocationSite> FindByWords(string text) => text.Split(' ').Aggregate(All.AsEnumerable(), GeolocationSiteUtil.PerformSubstringFilter);

    public KnownDiveSites With(IEnumerable<GeolocationSite> sites) => new(All.Concat(sites));

    public KnownDiveSites Without(string id) => new(All.Where(site => site.UniqueId != id));
}
