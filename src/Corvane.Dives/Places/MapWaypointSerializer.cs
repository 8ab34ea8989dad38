namespace Corvane.Dives;

/// <summary>The JSON in which a dive's details hold <see cref="MapWaypoint"/>s.</summary>
public static class MapWaypointSerializer
{
    /// <summary>The empty text, with a line in the log, when it cannot be written.</summary>
    public static string ConvertMapWaypointToString(MapWaypoint waypoint) => JsonSerializingUtil.SerializeObjectToJsonString(waypoint) ?? "";

    /// <summary>None for an empty text and, with a line in the log, for one that cannot be read.</summary>
    public static MapWaypoint? ConvertStringToMapWaypoint(string? text)
        => string.IsNullOrEmpty(text) ? null : JsonSerializingUtil.DeserializeJsonStringToObject<MapWaypoint>(text);

    /// <summary>The id of the dive site at which the dive began; none when its entry point names none.</summary>
    public static string? GetEntrySiteId(DiveLogDetails details)
        => ConvertStringToMapWaypoint(details.GnssEntryLocation.Value)?.LinkRefID is { Length: > 0 } id ? id : null;
}
