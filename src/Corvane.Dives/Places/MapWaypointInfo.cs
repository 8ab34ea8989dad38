namespace Corvane.Dives;

/// <summary>What the map shows of a point besides its position.</summary>
public sealed record MapWaypointInfo
{
    /// <summary>The dive site that the point names, if it is known.</summary>
    public GeolocationSite? SiteInfo { get; init; }

    public string CustomDisplayName { get; init; } = "";
    public MapWaypointType MapWaypointType { get; init; }
}
