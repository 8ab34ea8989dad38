using Newtonsoft.Json;

namespace Corvane.Dives;

/// <summary>Figures worked out from a dive's samples; a new object holds the values that mean "not known".</summary>
/// <remarks>They are stored as JSON with the dive's raw log, two of them under older names.</remarks>
public sealed class DiveLogInterpretedLogData
{
    /// <summary>Format tag of the stored data that the dive came from; "uddf" for an imported file.</summary>
    [JsonIgnore]
    public string DiveLogDataFormat { get; set; } = "cv-divelog";

    public float AverageDepth { get; set; } = float.MinValue;
    public float AverageTemp { get; set; } = float.MinValue;
    public float MinTemp { get; set; } = float.MaxValue;
    public float MaxTemp { get; set; } = float.MinValue;
    [JsonProperty("EndGF99")]
    public float PeakEndGF99 { get; set; } = float.MinValue;
    [JsonProperty("MinNDL")]
    public float LowestNDL { get; set; } = float.MaxValue;
    public float MaxDecoObligation { get; set; } = float.MinValue;
    public int AveloMaxPressure { get; set; } = -1;
    public int AveloMinBuoyancy { get; set; } = int.MaxValue;
    public int AveloMaxBuoyancy { get; set; } = int.MinValue;
    public int AveloAverageBuoyancy { get; set; } = -1;
    public float AveloMinRMV { get; set; } = -1;
    public float AveloMaxRMV { get; set; } = -1;
}
