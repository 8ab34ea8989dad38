using Corvane.Dives;
using Corvane.LogBook.Details;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveSites;

/// <summary>Writes into dives where they began and ended. Only what the diver does gets the current time as that of an edit.</summary>
internal static class DiveLogWaypointPersistenceHelper
{
    /// <summary>Only a dive's entry and exit are stored.</summary>
    public static void AddOrUpdateWaypointInDivelog(ILocalCache cache, IEnumerable<string> diveIds, MapWaypoint waypoint)
        => Edit(cache, diveIds, waypoint, MapWaypointSerializer.ConvertMapWaypointToString(waypoint));

    public static void RemoveWaypointFromDiveLog(ILocalCache cache, IEnumerable<string> diveIds, MapWaypoint waypoint) => Edit(cache, diveIds, waypoint, "");

    /// <summary>
    /// Makes points of the positions that the dive computer recorded. They are as old as the dive: whatever a diver has said on
    /// another installation is newer.
    /// </summary>
    public static void UpdateLoggedWaypointData(DiveLog dive)
    {
        var needsEntry = DiveLogWaypointUtils.GnssEntryNeedsUpdating(dive);
        var needsExit = DiveLogWaypointUtils.GnssExitNeedsUpdating(dive);
        if (needsEntry) Record(dive.DiveLogDetails.GnssEntryLocation, dive.DiveLogHeader);
        if (needsExit) Record(dive.DiveLogDetails.GnssExitLocation, dive.DiveLogFooter);
        if (needsEntry || needsExit) dive.DiveLogDetails.SaveDiveLogDetails?.Invoke();

        void Record(XMLNode point, RecordedState recorded)
        {
            point.Value = MapWaypointSerializer.ConvertMapWaypointToString(new MapWaypoint(recorded.GnssLatitude, recorded.GnssLongitude));
            point.UpdateTimestamp(DateTimeExtensions.FromUnixTime(dive.DiveLogHeader.Timestamp));
        }
    }

    /// <summary>Links a dive's entry point to a dive site. The point keeps the time of its last edit.</summary>
    public static void Link(DiveLog dive, MapWaypoint entry, GeolocationSite site)
    {
        dive.DiveLogDetails.GnssEntryLocation.Value = MapWaypointSerializer.ConvertMapWaypointToString(entry with { LinkRefID = site.UniqueId });
        dive.DiveLogDetails.SaveDiveLogDetails?.Invoke();
    }

    private static void Edit(ILocalCache cache, IEnumerable<string> diveIds, MapWaypoint waypoint, string text)
    {
        switch (waypoint.MapWaypointInfo.MapWaypointType)
        {
            case MapWaypointType.DiveEntry:
                DiveEdits.Apply(cache, diveIds, details => details.GnssEntryLocation, text);
                break;
            case MapWaypointType.DiveExit:
                DiveEdits.Apply(cache, diveIds, details => details.GnssExitLocation, text);
                break;
        }
    }
}
