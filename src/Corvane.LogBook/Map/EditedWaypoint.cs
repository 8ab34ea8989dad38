using Corvane.Dives;

namespace Corvane.LogBook.Map;

/// <summary>The point where a dive began or ended while the diver edits it. A beginning can be given to a dive site nearby.</summary>
public sealed class EditedWaypoint
{
    private readonly MapWaypoint _waypoint;
    private readonly int _linkedDiveSite;

    /// <param name="sites">Those around the point.</param>
    public EditedWaypoint(MapWaypoint waypoint, IReadOnlyList<GeolocationSite> sites)
    {
        _waypoint = waypoint;
        Position = new(waypoint.Latitude, waypoint.Longitude);
        var linked = sites.ToList().FindIndex(site => site.UniqueId == waypoint.LinkRefID);
        DiveSites = linked < 0 ? [null, .. sites] : [.. sites];
        ChosenDiveSite = _linkedDiveSite = Math.Max(0, linked);
    }

    public EditedPosition Position { get; }

    public bool HasDiveSites => _waypoint.MapWaypointInfo.MapWaypointType == MapWaypointType.DiveEntry;

    /// <summary>The choices. A point whose own site is not among them may keep that: then the first one is none.</summary>
    public IReadOnlyList<GeolocationSite?> DiveSites { get; }

    /// <summary>Its place in <see cref="DiveSites"/>.</summary>
    public int ChosenDiveSite { get; set; }

    public bool HasChanged => Position.HasChanged || HasOtherDiveSite;

    /// <summary>There is something to save, and all of it can be saved.</summary>
    public bool HasDataToUpdate => HasChanged && Position.Value is not null;

    /// <summary>There is something to save. A position that is none is left out.</summary>
    public bool HasUnsaved => HasDataToUpdate || HasOtherDiveSite;

    private bool HasOtherDiveSite => HasDiveSites && ChosenDiveSite != _linkedDiveSite;

    /// <summary>The point as the diver wants it.</summary>
    public MapWaypoint Result
    {
        get
        {
            var moved = Position.Value is { } place ? _waypoint with { Latitude = place.Latitude, Longitude = place.Longitude } : _waypoint;
            return HasDiveSites && DiveSites.ElementAtOrDefault(ChosenDiveSite) is { } site
                ? moved with { LinkRefID = site.UniqueId, MapWaypointInfo = moved.MapWaypointInfo with { SiteInfo = site } }
                : moved;
        }
    }
}
