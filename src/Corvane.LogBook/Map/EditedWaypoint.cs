using Corvane.Dives;
using Corvane.LogBook.DiveSites;

namespace Corvane.LogBook.Map;

/// <summary>The point where a dive began or ended while the diver edits it. An entry point can be linked to a dive site nearby.</summary>
public sealed class EditedWaypoint
{
    private readonly MapWaypoint _waypoint;
    private readonly int _linkedDiveSite;

    /// <param name="sites">Those around the point.</param>
    public EditedWaypoint(MapWaypoint waypoint, IReadOnlyList<GeolocationSite> sites)
    {
        _waypoint = waypoint;
        Position = new(waypoint.Latitude, waypoint.Longitude);
        var own = waypoint.MapWaypointInfo.SiteInfo;
        var linked = sites.ToList().FindIndex(site => site.UniqueId == (own?.UniqueId ?? waypoint.LinkRefID));
        DiveSites = linked < 0 ? [own, .. sites] : [.. sites];
        ChosenDiveSite = _linkedDiveSite = Math.Max(0, linked);
    }

    public EditedPosition Position { get; }

    /// <summary>It is an entry, and there are sites to choose from.</summary>
    public bool HasDiveSites => _waypoint.MapWaypointInfo.MapWaypointType == MapWaypointType.DiveEntry && DiveSites.Any(site => site is not null);

    /// <summary>The point's own site and those around. If it has none, or that isn't known here, the first is null, which leaves it so.</summary>
    public IReadOnlyList<GeolocationSite?> DiveSites { get; }

    /// <summary>Index in <see cref="DiveSites"/>.</summary>
    public int ChosenDiveSite { get; set; }

    public bool HasChanged => Position.HasChanged || HasOtherDiveSite;

    /// <summary>There is something to save, and all of it can be saved.</summary>
    public bool HasDataToUpdate => HasChanged && Position.Value is not null;

    /// <summary>There is something to save, even if the position isn't valid and has to be left out.</summary>
    public bool HasUnsaved => HasDataToUpdate || HasOtherDiveSite;

    private bool HasOtherDiveSite => HasDiveSites && ChosenDiveSite != _linkedDiveSite;

    /// <summary>The same edit of a point that has changed meanwhile: what the diver has not touched follows it.</summary>
    public EditedWaypoint Follow(MapWaypoint stored, IReadOnlyList<GeolocationSite> sites)
    {
        var edited = new EditedWaypoint(stored, sites);
        edited.Position.TakeOver(Position);
        var chosen = HasOtherDiveSite ? edited.DiveSites.ToList().FindIndex(site => site?.UniqueId == DiveSites[ChosenDiveSite]?.UniqueId) : -1;
        if (chosen >= 0) edited.ChosenDiveSite = chosen;
        return edited;
    }

    /// <summary>The point as the diver wants it.</summary>
    public MapWaypoint Result
    {
        get
        {
            var moved = Position.Value is { } place ? _waypoint with { Latitude = place.Latitude, Longitude = place.Longitude } : _waypoint;
            if (!HasDiveSites || DiveSites.ElementAtOrDefault(ChosenDiveSite) is not { } site) return moved;
            return moved with { LinkRefID = site.UniqueId, MapWaypointInfo = moved.MapWaypointInfo with { SiteInfo = site } };
        }
    }
}
