using Corvane.Dives;
using Corvane.LogBook.Details;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveSites;

/// <summary>
/// The dives that a map shows, with the points where they began and ended. What the diver does to a point is done in all of
/// these dives, whichever are selected meanwhile. <see cref="UpsertDiveLogIntegrator.Show"/> makes it. Lives on the main thread.
/// </summary>
public sealed class DiveLogWaypointContainer
{
    private readonly ILocalCache _cache;
    private readonly DiveSiteRepository _diveSites;
    private readonly Action<IReadOnlyList<string>> _findDiveSites;

    /// <param name="findDiveSites">Links the entry points of these dives to dive sites, in its own time.</param>
    internal DiveLogWaypointContainer(
        ILocalCache cache, DiveSiteRepository diveSites, IReadOnlyList<string> diveIds, Action<IReadOnlyList<string>> findDiveSites)
        => (_cache, _diveSites, DiveIds, _findDiveSites) = (cache, diveSites, diveIds, findDiveSites);

    public IReadOnlyList<string> DiveIds { get; }

    private IReadOnlyList<DiveLog> Dives => _cache.GetDiveLogsByIds(DiveIds);

    /// <summary>The points as they are now: of the first dive its entry, then its exit, then those of the next.</summary>
    public IReadOnlyList<MapWaypoint> GetWaypoints()
    {
        // There may be thousands.
        var (name, entry, exit) = (LocalizeHelper.Get("dive_common/dive"), LocalizeHelper.Get("gps/gps_entry"), LocalizeHelper.Get("gps/gps_exit"));
        return [.. Dives.SelectMany(dive => DiveLogWaypointUtils.GetWaypointsFromDiveLog(dive).Select(point => point with
        {
            MapWaypointInfo = new()
            {
                MapWaypointType = point.MapWaypointInfo.MapWaypointType,
                CustomDisplayName = $"{name} {DiveLogMetaDataResolver.GetDiveName(dive)}: {(IsExit(point) ? exit : entry)}",
                SiteInfo = FindDiveSite(dive, point),
            },
        }))];
    }

    /// <summary>
    /// Sets the entry or exit of all dives. An entry that names no dive site finds the nearest one soon. When different points of
    /// other dives would be lost, the diver is asked first.
    /// </summary>
    /// <param name="former">The point that the diver has moved or edited; none when it is a new one.</param>
    /// <returns>Whether it has been stored.</returns>
    public async Task<bool> SaveWaypoint(MapWaypoint waypoint, MapWaypoint? former = null)
    {
        if (waypoint.MapWaypointInfo.MapWaypointType is not (MapWaypointType.DiveEntry or MapWaypointType.DiveExit)) return false;
        if (LosesOtherPoints(waypoint, former) && !await DiveEdits.MayReplaceDifferent(DiveIds.Count)) return false;
        DiveLogWaypointPersistenceHelper.AddOrUpdateWaypointInDivelog(_cache, DiveIds, waypoint);
        _findDiveSites(DiveIds);
        return true;
    }

    /// <summary>Deletes the point from those dives that have it. A point that the dive computer has recorded does not come back.</summary>
    public void DeleteWaypoint(MapWaypoint waypoint)
        => DiveLogWaypointPersistenceHelper.RemoveWaypointFromDiveLog(
            _cache, [.. Dives.Where(dive => DiveLogWaypointUtils.WaypointBelongsToThisDive(dive, waypoint)).Select(DiveLogSerialNumberUtil.GetDiveID)], waypoint);

    private static bool IsExit(MapWaypoint point) => point.MapWaypointInfo.MapWaypointType == MapWaypointType.DiveExit;

    private GeolocationSite? FindDiveSite(DiveLog dive, MapWaypoint point)
        => !IsExit(point) ? _diveSites.GetShownSite(dive) : point.LinkRefID is { Length: > 0 } id ? _diveSites.GetDiveSiteWithID(id) : null;

    /// <summary>One dive's point is the diver's to replace, and so is one that all dives have.</summary>
    private bool LosesOtherPoints(MapWaypoint waypoint, MapWaypoint? former)
    {
        MapWaypoint?[] points = [.. Dives.Select(dive => IsExit(waypoint) ? DiveLogWaypointUtils.GetExitWaypoint(dive) : DiveLogWaypointUtils.GetEntryWaypoint(dive))];
        return former is null
            ? points.Any(point => point is not null) && points.DistinctBy(point => point?.Position).Count() > 1
            : points.Any(point => point is not null && GeocoordinateHelperUtil.CoordinatesAreDifferent(point.Position, former.Position));
    }
}
