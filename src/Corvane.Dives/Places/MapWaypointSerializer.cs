namespace Corvane.Dives;

/// <summary>The JSON in which a dive's details hold <see cref="MapWaypoint"/>s.</summary>
public static class MapWaypointSerializer
{
    /// <summary>The empty text, with a line in the log, when it cannot be written.</summary>
    public static string ConvertMapWaypointToString(MapWaypoint waypoint) => JsonSerializingUtil.SerializeObjectToJsonString(waypoint) ?? "";

    /// <summary>None for an empty text and, with a line in the log, for one that cannot be read.</summary>
    /// <param name="type">What the point is. The text doesn't say so, but the field that held it does.</param>
    public static MapWaypoint? ConvertStringToMapWaypoint(string? text, MapWaypointType type = MapWaypointType.Custom)
        => string.IsNullOrEmpty(text) || JsonSerializingUtil.DeserializeJsonStringToObject<MapWaypoint>(text) is not { } point
            ? null
            : point with { MapWaypointInfo = new() { MapWaypointType = type } };
}
