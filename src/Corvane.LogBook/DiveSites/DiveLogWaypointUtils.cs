using Corvane.Dives;

namespace Corvane.LogBook.DiveSites;

/// <summary>Where a dive began and ended, as its details have it.</summary>
public static class DiveLogWaypointUtils
{
    /// <summary>The receiver's states in which it knows where it is.</summary>
    private static readonly int[] UsableStatus = [2, 3];

    public static MapWaypoint? GetEntryWaypoint(DiveLog dive) => IfOnEarth(dive.DiveLogDetails.GetEntryPoint());

    public static MapWaypoint? GetExitWaypoint(DiveLog dive) => IfOnEarth(dive.DiveLogDetails.GetExitPoint());

    /// <summary>The entry, then the exit, as far as they are known.</summary>
    public static IReadOnlyList<MapWaypoint> GetWaypointsFromDiveLog(DiveLog dive) => [.. new[] { GetEntryWaypoint(dive), GetExitWaypoint(dive) }.OfType<MapWaypoint>()];

    /// <summary>Where the dive began and ended according to its dive computer, as far as that knew.</summary>
    public static IEnumerable<MapWaypoint> GetRecorded(DiveLog dive)
        => from recorded in new (RecordedState? State, MapWaypointType Type)[] { (dive.DiveLogHeader, MapWaypointType.DiveEntry), (dive.DiveLogFooter, MapWaypointType.DiveExit) }
           where recorded.State is { } state && HasPosition(state)
           select new MapWaypoint(recorded.State!.GnssLatitude, recorded.State.GnssLongitude) { MapWaypointInfo = new() { MapWaypointType = recorded.Type } };

    /// <summary>Whether it is this dive's point, and not that of another dive nearby.</summary>
    public static bool WaypointBelongsToThisDive(DiveLog dive, MapWaypoint waypoint)
        => GetWaypointsFromDiveLog(dive).FirstOrDefault(own => own.MapWaypointInfo.MapWaypointType == waypoint.MapWaypointInfo.MapWaypointType) is { } own
            && !GeocoordinateHelperUtil.CoordinatesAreDifferent(own.Position, waypoint.Position);

    /// <summary>The dive computer knew where the dive began, and the diver has said nothing about it yet.</summary>
    internal static bool GnssEntryNeedsUpdating(DiveLog dive) => IsMissing(dive.DiveLogDetails.GnssEntryLocation, dive.DiveLogHeader);

    internal static bool GnssExitNeedsUpdating(DiveLog dive) => IsMissing(dive.DiveLogDetails.GnssExitLocation, dive.DiveLogFooter);

    private static bool HasPosition(RecordedState recorded)
        => UsableStatus.Contains(recorded.GnssStatus) && GeocoordinateHelperUtil.IsPosition(recorded.GnssLatitude, recorded.GnssLongitude);

    private static MapWaypoint? IfOnEarth(MapWaypoint? point) => point is not null && GeocoordinateHelperUtil.IsPosition(point.Latitude, point.Longitude) ? point : null;

    /// <summary>A point that the diver has deleted is not missing: it has the time of its deletion.</summary>
    private static bool IsMissing(XMLNode point, RecordedState recorded)
        => HasPosition(recorded) && string.IsNullOrEmpty(point.Value) && point.Timestamp == DateTime.MinValue;
}
