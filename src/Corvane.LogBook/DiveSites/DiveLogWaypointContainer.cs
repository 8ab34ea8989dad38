using Corvane.Dives;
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

    /// <summary>Whether a dive has another entry than the one that its dive computer recorded, or none.</summary>
    public bool HasOtherRecordedEntry => Dives.Any(IsNotAsRecorded);

    /// <summary>
    /// The points as they are now: of the first dive its entry, then its exit, then those of the next. Each bears the number of its
    /// dive, or that of the dives which share it.
    /// </summary>
    public IReadOnlyList<MapWaypoint> GetWaypoints()
    {
        // Looked up only once, as there may be thousands of points.
        var (name, entry, exit) = (LocalizeHelper.Get("dive_common/dive"), LocalizeHelper.Get("gps/gps_entry"), LocalizeHelper.Get("gps/gps_exit"));
        var points = Dives.SelectMany(dive => DiveLogWaypointUtils.GetWaypointsFromDiveLog(dive).Select(point => (Dive: dive, Point: point))).ToList();
        var sharing = points.CountBy(shown => (shown.Point.MapWaypointInfo.MapWaypointType, shown.Point.Position)).ToDictionary();
        return [.. points.Select(shown =>
        {
            var dives = sharing[(shown.Point.MapWaypointInfo.MapWaypointType, shown.Point.Position)];
            var whose = dives > 1 ? LocalizeHelper.Format("gps/f_dives_0", dives) : $"{name} {DiveLogMetaDataResolver.GetDiveName(shown.Dive)}";
            return shown.Point with
            {
                MapWaypointInfo = new()
                {
                    MapWaypointType = shown.Point.MapWaypointInfo.MapWaypointType,
                    CustomDisplayName = $"{whose}: {(IsExit(shown.Point) ? exit : entry)}",
                    SiteInfo = FindDiveSite(shown.Dive, shown.Point),
                },
            };
        })];
    }

    /// <summary>
    /// Sets the entry or exit of all dives. An entry that names no dive site finds the nearest one soon. When points of several dives
    /// would be lost, the diver is asked first.
    /// </summary>
    /// <param name="former">The point that the diver has moved or edited; none when it is a new one.</param>
    /// <param name="unanswered">Cancelled when nobody answers any more: then only dives with the former point get the new one.</param>
    /// <returns>Whether it has been stored.</returns>
    public async Task<bool> SaveWaypoint(MapWaypoint waypoint, MapWaypoint? former = null, CancellationToken unanswered = default)
    {
        if (waypoint.MapWaypointInfo.MapWaypointType is not (MapWaypointType.DiveEntry or MapWaypointType.DiveExit)) return false;
        var known = (former ?? waypoint).Position;
        var losing = Dives.Where(dive => FindPoint(dive, waypoint) is { } point && point.Position != known).Select(DiveLogSerialNumberUtil.GetDiveID).ToList();
        var edited = DiveIds;
        if (!await MayReplace(losing.Count, unanswered))
        {
            if (!unanswered.IsCancellationRequested) return false;
            edited = [.. DiveIds.Except(losing)];
        }

        DiveLogWaypointPersistenceHelper.AddOrUpdateWaypointInDivelog(_cache, edited, waypoint);
        _findDiveSites(edited);
        return true;
    }

    /// <summary>Gives each dive the entry that its dive computer recorded. When points of several dives would be lost, the diver is asked first.</summary>
    public async Task UseRecordedEntries()
    {
        var dives = Dives.Where(IsNotAsRecorded).ToList();
        if (!await MayReplace(dives.Count(dive => DiveLogWaypointUtils.GetEntryWaypoint(dive) is not null))) return;
        foreach (var dive in dives)
            DiveLogWaypointPersistenceHelper.AddOrUpdateWaypointInDivelog(_cache, [DiveLogSerialNumberUtil.GetDiveID(dive)], DiveLogWaypointUtils.GetRecordedEntry(dive)!);
        _findDiveSites(DiveIds);
    }

    /// <summary>Deletes the point from those dives that have it; when these are several, only after a question.</summary>
    /// <returns>Whether it is gone.</returns>
    public async Task<bool> DeleteWaypoint(MapWaypoint waypoint)
    {
        string[] ids = [.. Dives.Where(dive => DiveLogWaypointUtils.WaypointBelongsToThisDive(dive, waypoint)).Select(DiveLogSerialNumberUtil.GetDiveID)];
        if (ids.Length > 1 && !await MayLose(ids.Length, "gps/delete_point", "common/delete")) return false;
        DiveLogWaypointPersistenceHelper.RemoveWaypointFromDiveLog(_cache, ids, waypoint);
        _findDiveSites(ids);
        return true;
    }

    private static bool IsExit(MapWaypoint point) => point.MapWaypointInfo.MapWaypointType == MapWaypointType.DiveExit;

    /// <summary>The dive's entry for an entry, its exit for an exit.</summary>
    private static MapWaypoint? FindPoint(DiveLog dive, MapWaypoint like)
        => IsExit(like) ? DiveLogWaypointUtils.GetExitWaypoint(dive) : DiveLogWaypointUtils.GetEntryWaypoint(dive);

    private static bool IsNotAsRecorded(DiveLog dive)
        => DiveLogWaypointUtils.GetRecordedEntry(dive) is { } recorded && DiveLogWaypointUtils.GetEntryWaypoint(dive)?.Position != recorded.Position;

    private static async Task<bool> MayLose(int dives, string title, string affirmative, CancellationToken unanswered = default)
    {
        var question = new Alert(LocalizeHelper.Format("gps/f_lose_point_0", dives), title, AlertIcon.Delete, affirmative, "common/cancel");
        return await MachinePorts.Dialogs.Show(question, unanswered) == AlertAnswer.Affirmed;
    }

    private GeolocationSite? FindDiveSite(DiveLog dive, MapWaypoint point)
        => !IsExit(point) ? _diveSites.GetShownSite(dive) : point.LinkRefID is { Length: > 0 } id ? _diveSites.GetDiveSiteWithID(id) : null;

    /// <summary>Asks before points are lost, unless the map shows a single dive: then the diver sees what they replace.</summary>
    private async Task<bool> MayReplace(int losing, CancellationToken unanswered = default)
        => losing == 0 || DiveIds.Count == 1 || await MayLose(losing, "gps/replace_points", "dive_details/replace", unanswered);
}
