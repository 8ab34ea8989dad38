namespace Corvane.Dives;

/// <summary>The dive computer's state and settings when the dive began.</summary>
public sealed partial class DiveLogHeader : RecordedState
{
    public int ProductVersion { get; set; }
    public uint FirmwareVersion { get; set; }

    /// <summary>The computer's count of all its dives.</summary>
    public int DiveAutoIncValue { get; set; }

    /// <summary>Unit of all depths of the dive: <see cref="DEPTH_UNITS_METRIC"/> or <see cref="DEPTH_UNITS_IMPERIAL"/>.</summary>
    public int DepthUnitSystem { get; set; }

    /// <summary>Unit of the samples' depths: that of the dive, or <see cref="DEPTH_UNITS_MILLIBARS"/> for a freedive.</summary>
    public int DiveSampleUnitSystem { get; set; }

    /// <summary>The mode to show and to calculate by: <see cref="RecordedState.Mode"/>, refined by the dive's circuit changes.</summary>
    public int DisplayMode { get; set; }

    public int SampleRateMs { get; set; }
    public long ComputerSerialNumber { get; set; }
    public string ComputerSerialString { get; set; } = "";
    public int TimeZoneOffsetInMinutes { get; set; }
    public bool DayLightSavings { get; set; }
}
