namespace Corvane.Dives;

/// <summary>The dive computer's state when the dive ended, with what it worked out about the dive.</summary>
public sealed class DiveLogFooter : RecordedState
{
    /// <summary>In the dive's own depth unit.</summary>
    public float MaxDiveDepth { get; set; }

    public int DiveTimeInSeconds { get; set; }

    /// <summary>As the oldest computers recorded it; <see cref="DiveLogInterpretedLogData.AverageDepth"/> is the one to use.</summary>
    public int AverageDiveDepth { get; set; }

    /// <summary>Always empty; the header's is the one to use.</summary>
    public string FirmwareVersion { get; set; } = "";

    public float MaxDescentMbarPerMinute { get; set; }
    public float AverageDescentMbarPerMinute { get; set; }
    public float MaxAscentMbarPerMinute { get; set; }
    public float AverageAscentMbarPerMinute { get; set; }
    public float AverageSacPSIPerMin { get; set; }
    public int EndLocation_Latitude { get; set; }
    public int EndLocation_Longitude { get; set; }
    public bool EndLocation_Enabled { get; set; }
}
