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

    /// <summary>They are there also while the log book is read anew, as the diver may move their points meanwhile.</summary>
    private IReadOnlyList<DiveLog> Dives => [.. DiveIds.Select(FindDive).OfType<DiveLog>()];

    /// <summary>Whether a dive has another point than the one that its dive computer recorded, or none.</summary>
    /// <param name="type">Entry or exit; none for both.</param>
    public bool HasOtherRecorded(MapWaypointType? type = null) => Dives.Any(dive => FindOtherRecorded(dive, type).Any());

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
    /// <returns>Whether it has been stored.</returns>
    public async Task<bool> SaveWaypoint(MapWaypoint waypoint)
    {
        if (waypoint.MapWaypointInfo.MapWaypointType is not (MapWaypointType.DiveEntry or MapWaypointType.DiveExit)) return false;
        if (!await MayReplace(Dives.Count(dive => FindPoint(dive, waypoint) is { } point && point.Position != waypoint.Position))) return false;
        Save(DiveIds, waypoint);
        return true;
    }

    /// <summary>Corrects the point of those dives that have it. The others keep theirs.</summary>
    /// <returns>Whether it has been stored.</returns>
    public async Task<bool> CorrectWaypoint(MapWaypoint former, MapWaypoint waypoint)
    {
        var edited = FindDivesWith(former);
        // It may have changed on another device meanwhile.
        if (edited.Count == 0) return await SaveWaypoint(waypoint);
        Save(edited, waypoint);
        return true;
    }

    /// <summary>Gives each dive what its dive computer recorded. When points of several dives would be lost, the diver is asked first.</summary>
    /// <param name="type">Entry or exit; none for both.</param>
    public async Task UseRecorded(MapWaypointType? type = null)
    {
        var others = Dives.ToDictionary(DiveLogSerialNumberUtil.GetDiveID, dive => (Dive: dive, Recorded: FindOtherRecorded(dive, type).ToList()));
        if (!await MayReplace(others.Values.Count(other => other.Recorded.Exists(point => FindPoint(other.Dive, point) is not null)))) return;
        foreach (var (id, (_, recorded)) in others)
            foreach (var point in recorded) Save([id], point);
    }

    /// <summary>Deletes the point from those dives that have it; when these are several, only after a question.</summary>
    /// <returns>Whether it is gone.</returns>
    public async Task<bool> DeleteWaypoint(MapWaypoint waypoint)
    {
        var ids = FindDivesWith(waypoint);
        if (ids.Count > 1 && !await MayLose(ids.Count, "gps/delete_point", "common/delete")) return false;
        DiveLogWaypointPersistenceHelper.RemoveWaypointFromDiveLog(_cache, ids, waypoint);
        _findDiveSites(ids);
        return true;
    }

    private static bool IsExit(MapWaypoint point) => point.MapWaypointInfo.MapWaypointType == MapWaypointType.DiveExit;

    /// <summary>The dive's entry for an entry, its exit for an exit.</summary>
    private static MapWaypoint? FindPoint(DiveLog dive, MapWaypoint like)
        => IsExit(like) ? DiveLogWaypointUtils.GetExitWaypoint(dive) : DiveLogWaypointUtils.GetEntryWaypoint(dive);

    /// <summary>What the dive computer recorded of entry and exit, where the dive has another point or none.</summary>
    private static IEnumerable<MapWaypoint> FindOtherRecorded(DiveLog dive, MapWaypointType? type) => DiveLogWaypointUtils.GetRecorded(dive)
        .Where(recorded => (type ?? recorded.MapWaypointInfo.MapWaypointType) == recorded.MapWaypointInfo.MapWaypointType && FindPoint(dive, recorded)?.Position != recorded.Position);

    private static async Task<bool> MayLose(int dives, string title, string affirmative)
    {
        var question = new Alert(LocalizeHelper.Format("gps/f_lose_point_0", dives), title, AlertIcon.Delete, affirmative, "common/cancel");
        return await MachinePorts.Dialogs.Show(question) == AlertAnswer.Affirmed;
    }

    private DiveLog? FindDive(string id) => _cache.GetDiveToEdit(id) ?? _cache.GetDiveLog(id);

    private List<string> FindDivesWith(MapWaypoint waypoint)
        => [.. Dives.Where(dive => DiveLogWaypointUtils.WaypointBelongsToThisDive(dive, waypoint)).Select(DiveLogSerialNumberUtil.GetDiveID)];

    private void Save(IReadOnlyList<string> ids, MapWaypoint waypoint)
    {
        // While the log book is read anew, only those of the map are there.
        var written = Dives.Concat(_cache.GetDiveLogList()).Select(WrittenSite).Where(name => !string.IsNullOrWhiteSpace(name)).OfType<string>().ToHashSet();
        foreach (var alike in ids.GroupBy(FindLink).ToList())
            DiveLogWaypointPersistenceHelper.AddOrUpdateWaypointInDivelog(_cache, [.. alike], waypoint with { LinkRefID = alike.Key });
        _findDiveSites(ids);

        string? FindLink(string id) => !IsExit(waypoint) && FindDive(id) is { } dive && FindPoint(dive, waypoint) is { } former
            ? _diveSites.FindLink(former, waypoint, WrittenSite(dive), written)
            : waypoint.LinkRefID;

        static string? WrittenSite(DiveLog dive) => dive.DiveLogDetails?.Site?.Value;
    }

    private GeolocationSite? FindDiveSite(DiveLog dive, MapWaypoint point)
        => !IsExit(point) ? _diveSites.GetShownSite(dive) : point.LinkRefID is { Length: > 0 } id ? _diveSites.GetDiveSiteWithID(id) : null;

    /// <summary>Asks before points are lost, unless the map shows a single dive: then the diver sees what they replace.</summary>
    private async Task<bool> MayReplace(int losing)
        => losing == 0 || DiveIds.Count == 1 || await MayLose(losing, "gps/replace_points", "dive_details/replace");
}
