using Corvane.Dives;

namespace Corvane.LogBook.DiveSites;

/// <summary>Where a dive began and ended, as its details have it.</summary>
public static class DiveLogWaypointUtils
{
    /// <summary>The receiver's states in which it knows where it is.</summary>
    private static readonly int[] UsableStatus = [2, 3];

    public static MapWaypoint? GetEntryWaypoint(DiveLog dive) => dive.DiveLogDetails.GetEntryPoint();

    public static MapWaypoint? GetExitWaypoint(DiveLog dive) => dive.DiveLogDetails.GetExitPoint();

    /// <summary>The entry, then the exit, as far as they are known.</summary>
    public static IReadOnlyList<MapWaypoint> GetWaypointsFromDiveLog(DiveLog dive) => [.. new[] { GetEntryWaypoint(dive), GetExitWaypoint(dive) }.OfType<MapWaypoint>()];

    /// <summary>Where the dive began according to its dive computer; none when that did not know.</summary>
    public static MapWaypoint? GetRecordedEntry(DiveLog dive)
        => dive.DiveLogHeader is { } recorded && UsableStatus.Contains(recorded.GnssStatus) && GeocoordinateHelperUtil.IsPosition(recorded.GnssLatitude, recorded.GnssLongitude)
            ? new MapWaypoint(recorded.GnssLatitude, recorded.GnssLongitude) { MapWaypointInfo = new() { MapWaypointType = MapWaypointType.DiveEntry } }
            : null;

    /// <summary>Whether it is this dive's point, and not that of another dive nearby.</summary>
    public static bool WaypointBelongsToThisDive(DiveLog dive, MapWaypoint waypoint)
        => GetWaypointsFromDiveLog(dive).FirstOrDefault(own => own.MapWaypointInfo.MapWaypointType == waypoint.MapWaypointInfo.MapWaypointType) is { } own
            && !GeocoordinateHelperUtil.CoordinatesAreDifferent(own.Position, waypoint.Position);

    /// <summary>The dive computer knew where the dive began, and the diver has said nothing about it yet.</summary>
    internal static bool GnssEntryNeedsUpdating(DiveLog dive) => IsMissing(dive.DiveLogDetails.GnssEntryLocation, dive.DiveLogHeader);

    internal static bool GnssExitNeedsUpdating(DiveLog dive) => IsMissing(dive.DiveLogDetails.GnssExitLocation, dive.DiveLogFooter);

    /// <summary>A point that the diver has deleted is not missing: it has the time of its deletion.</summary>
    private static bool IsMissing(XMLNode point, RecordedState recorded)
        => UsableStatus.Contains(recorded.GnssStatus) && string.IsNullOrEmpty(point.Value) && point.Timestamp == DateTime.MinValue;
}
