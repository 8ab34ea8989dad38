namespace Corvane.Dives;

/// <summary>What a point on the map is. Only those where a dive began or ended are stored.</summary>
public enum MapWaypointType
{
    Custom = 0,
    DiveEntry = 1,
    DiveExit = 2,
    DiveSite = 3,
    DiveShop = 4,
}
