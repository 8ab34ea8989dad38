namespace Corvane.LogBook.Store;

/// <summary>
/// What the diver noted about a dive: the texts of <see cref="Dives.DiveLogDetails"/> under the same names. When each of
/// them was edited stands in <see cref="SyncV3MetadataDiveDetail"/>.
/// </summary>
public class dive_details
{
    [PrimaryKey, From("DiveID")] public string DiveId { get; set; } = "";
    public uint DataVersion { get; set; }
    public string? FileName { get; set; }
    public DateTime LastModified { get; set; }
    public string? MainTimestampReliable { get; set; }
    public DateTime DiveDate { get; set; }
    public string? Depth { get; set; }
    public string? SerialNumber { get; set; }
    public float AverageDepth { get; set; }
    public float AverageTemp { get; set; }
    public float MinTemp { get; set; }
    public float MaxTemp { get; set; }
    public float EndGF99 { get; set; }
    public string? DiveLengthTime { get; set; }
    public string? Location { get; set; }
    public string? Site { get; set; }
    public string? Buddy { get; set; }
    public string? DateAndTime { get; set; }
    public string? DiveNumber { get; set; }
    public string? Environment { get; set; }
    public string? EnvironmentNotes { get; set; }
    public string? Visibility { get; set; }
    public string? Weather { get; set; }
    public string? Conditions { get; set; }
    public string? Platform { get; set; }
    public string? AirTemperature { get; set; }
    public string? GnssEntryLocation { get; set; }
    public string? GnssExitLocation { get; set; }
    public string? GnssCustomWaypoints { get; set; }
    [From($"{nameof(TankProfileData)}.{nameof(Dives.XMLNode.Utf8)}")] public Utf8Text? TankProfileData { get; set; }
    public string? Tank1PressureStart { get; set; }
    public string? Tank1PressureEnd { get; set; }
    public string? Tank2PressureStart { get; set; }
    public string? Tank2PressureEnd { get; set; }
    public string? Tank3PressureStart { get; set; }
    public string? Tank3PressureEnd { get; set; }
    public string? Tank4PressureStart { get; set; }
    public string? Tank4PressureEnd { get; set; }
    public string? AverageSAC { get; set; }
    public string? TankSize { get; set; }
    public string? GasNotes { get; set; }
    public string? Weight { get; set; }
    public string? GearNotes { get; set; }
    public string? Dress { get; set; }
    public string? Apparatus { get; set; }
    public string? ThermalComfort { get; set; }
    public string? Workload { get; set; }
    public string? Problems { get; set; }
    public string? Malfunctions { get; set; }
    public string? Symptoms { get; set; }
    public string? ExposureToAltitude { get; set; }
    public string? Notes { get; set; }
    public string? Other1 { get; set; }
    public string? Other2 { get; set; }
    public string? Other3 { get; set; }
    public string? IssueNotes { get; set; }
    public string? AveloNotes { get; set; }
    public string? BreathingGas { get; set; }
    public string? Decompression { get; set; }
}
