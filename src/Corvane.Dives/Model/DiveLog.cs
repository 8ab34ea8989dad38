using Newtonsoft.Json;

namespace Corvane.Dives;

/// <summary>
/// One dive in memory. Whoever reads a log fills header, footer, final record and samples; whoever hands
/// the dive out attaches the diver's details. Until then those members are null.
/// </summary>
public sealed class DiveLog
{
    public DiveLogHeader DiveLogHeader { get; set; } = null!;
    public DiveLogFooter DiveLogFooter { get; set; } = null!;
    public FinalLog FinalLog { get; set; } = null!;
    public DiveLogDetails DiveLogDetails { get; set; } = null!;

    [JsonIgnore]
    public DiveLogInterpretedLogData InterpretedLogData { get; set; } = new();

    /// <summary>The profile in recorded order, with the records kept raw among the samples.</summary>
    [JsonIgnore]
    public IReadOnlyList<DiveLogSample> DiveLogSamples { get; set; } = [];

    /// <summary>Stands for the samples of a damaged log, so that nobody takes it for one without any.</summary>
    public static IReadOnlyList<DiveLogSample> UnreadableSamples { get; } = new List<DiveLogSample>();

    /// <summary>Decodes the samples now: damaged ones fail here, and not when somebody first looks at them.</summary>
    public void DecodeSamples() => _ = DiveLogSamples.Count;

    /// <summary>Whether the log stops before its last records. None for a dive that comes from no dive computer's log.</summary>
    [JsonIgnore]
    public bool? IsCut { get; set; }

    /// <summary>Stands for a dive whose log is damaged, so that nothing is known of it but what the diver has written.</summary>
    [JsonIgnore]
    public bool IsDamaged { get; set; }

    /// <summary>
    /// The notes about the dive were not found where they belong, or read as rubbish. The damaged file or a backup may still have them,
    /// so nobody writes others in their place. Where there are none at all, the details are made from the log.
    /// </summary>
    [JsonIgnore]
    public bool AreNotesLocked { get; set; }

    /// <summary>The average depth from another program's file, in the dive's own unit. Without it the samples tell it.</summary>
    [JsonProperty(NullValueHandling = NullValueHandling.Ignore)]
    public float? ToldAverageDepth { get; set; }

    /// <summary>
    /// The gas in each tank, from a UDDF file; none for a tank whose gas the file doesn't tell. A dive computer's own log has no list.
    /// </summary>
    [JsonProperty(NullValueHandling = NullValueHandling.Ignore)]
    public IReadOnlyList<GasMix?>? ToldTankGases { get; set; }

    /// <summary>The pressures of each tank, from a UDDF file.</summary>
    [JsonProperty(NullValueHandling = NullValueHandling.Ignore)]
    public IReadOnlyList<TankPressures>? ToldTankPressures { get; set; }

    public string FileName { get; set; } = "";
    public uint DbVersion { get; set; }

    /// <summary>The dive key; read it through <see cref="DiveLogSerialNumberUtil.GetDiveID"/>.</summary>
    public string DiveID { get; set; } = "";
}
