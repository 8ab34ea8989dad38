namespace Corvane.Dives;

/// <summary>One stretch of a dive on one gas.</summary>
public sealed record DiveGasProfile
{
    public int profileIndex { get; set; }
    public int O2Percent { get; set; }
    public int HePercent { get; set; }
    public int CircuitMode { get; set; }
    public int CircuitSwitchType { get; set; }
    public float StartTimeInSeconds { get; set; }
    public float EndTimeInSeconds { get; set; }

    /// <summary>Not a number when no sample of the stretch was at depth, or the unit of the depths is unknown.</summary>
    public float AverageDepthInMeters { get; set; }
}
