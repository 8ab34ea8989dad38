namespace Corvane.Dives;

/// <summary>The dive computer's state when the dive ended, with what it worked out about the dive.</summary>
public sealed class DiveLogFooter : DiveComputerState
{
    public const int MODE_CC_BO = 0;
    public const int MODE_OC_TEC = 1;
    public const int MODE_GUAGE = 2;
    public const int MODE_PPO2_DISPLAY = 3;
    public const int MODE_SC_BO = 4;
    public const int MODE_CC_BO_2 = 5;
    public const int MODE_OC_REC = 6;
    public const string MODE_NAME_CC_BO = "CC/BO";
    public const string MODE_NAME_OC_TEC = "OC Tec";
    public const string MODE_NAME_GUAGE = "Gauge";
    public const string MODE_NAME_PPO2_DISPLAY = "PPO2 Display";
    public const string MODE_NAME_SC_BO = "SC/BO";
    public const string MODE_NAME_CC_BO_2 = "CC/BO 2";
    public const string MODE_NAME_OC_REC = "OC Rec";
    public const int TEMP_CELSIUS = 2;
    public const int TEMP_FAHRENHEIT = 3;
    public const string TEMP_NAME_CELSIUS = "Celsius";
    public const string TEMP_NAME_FAHRENHEIT = "Fahrenheit";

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
