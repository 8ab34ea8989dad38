using Newtonsoft.Json;

namespace Corvane.Dives;

/// <summary>What the diver noted about a dive, apart from what the dive computer recorded.</summary>
public sealed class DiveLogDetails
{
    private ReadWaypoint? _entryPoint;
    private ReadWaypoint? _exitPoint;

    public DiveLogDetails(string? diveId)
    {
        if (string.IsNullOrEmpty(diveId) || diveId == "0")
        {
            LogManager.Trace("DiveLogDetails created with DiveID of 0.  This will cause storage issues.", LogManager.LOGLEVEL.ERROR);
        }
        DiveID = diveId ?? "";
    }

    public uint DataVersion { get; set; } = 1;

    /// <summary>The dive computer's serial number in upper-case hexadecimal.</summary>
    public string SerialNumber { get; set; } = "";

    /// <summary>The dive key; see <see cref="DiveLogSerialNumberUtil"/>.</summary>
    public string DiveID { get; set; }

    /// <summary>For older records only; use <see cref="DiveLog.FileName"/> instead.</summary>
    public string FileName { get; set; } = "";

    /// <summary>Last change of the details in UTC, to the second.</summary>
    public DateTime? Timestamp { get; set; }

    public string MainTimestampReliable { get; set; } = "";
    public DateTime DiveDate { get; set; }

    /// <summary>Greatest depth in metres.</summary>
    public string Depth { get; set; } = "";

    /// <summary>Seconds, for older records only; use <see cref="DiveLogFooter.DiveTimeInSeconds"/> instead.</summary>
    public string DiveLengthTime { get; set; } = "";

    // Positions, as texts that MapWaypointSerializer reads and writes.
    public XMLNode GnssEntryLocation { get; set; } = new();
    public XMLNode GnssExitLocation { get; set; } = new();

    /// <summary>The dive's gases and tanks as JSON.</summary>
    public XMLNode TankProfileData { get; set; } = new();

    public XMLNode EnvironmentNotes { get; set; } = new();
    public XMLNode Location { get; set; } = new();
    public XMLNode Site { get; set; } = new();
    public XMLNode Buddy { get; set; } = new();
    public XMLNode DateAndTime { get; set; } = new();
    public XMLNode DiveNumber { get; set; } = new();
    public XMLNode Environment { get; set; } = new();
    public XMLNode Visibility { get; set; } = new();
    public XMLNode Weather { get; set; } = new();
    public XMLNode Conditions { get; set; } = new();
    public XMLNode Platform { get; set; } = new();
    public XMLNode AirTemperature { get; set; } = new();

    // Psi. Older installations edit these; newer ones edit the tank profile and keep both in step.
    public XMLNode Tank1PressureStart { get; set; } = new();
    public XMLNode Tank1PressureEnd { get; set; } = new();
    public XMLNode Tank2PressureStart { get; set; } = new();
    public XMLNode Tank2PressureEnd { get; set; } = new();
    public XMLNode Tank3PressureStart { get; set; } = new();
    public XMLNode Tank3PressureEnd { get; set; } = new();
    public XMLNode Tank4PressureStart { get; set; } = new();
    public XMLNode Tank4PressureEnd { get; set; } = new();

    public XMLNode AverageSAC { get; set; } = new();
    public XMLNode TankSize { get; set; } = new();
    public XMLNode GasNotes { get; set; } = new();
    public XMLNode Weight { get; set; } = new();
    public XMLNode GearNotes { get; set; } = new();
    public XMLNode Dress { get; set; } = new();
    public XMLNode Apparatus { get; set; } = new();
    public XMLNode BreathingGas { get; set; } = new();
    public XMLNode Decompression { get; set; } = new();
    public XMLNode ThermalComfort { get; set; } = new();
    public XMLNode Workload { get; set; } = new();
    public XMLNode Problems { get; set; } = new();
    public XMLNode Malfunctions { get; set; } = new();
    public XMLNode Symptoms { get; set; } = new();
    public XMLNode ExposureToAltitude { get; set; } = new();
    public XMLNode Notes { get; set; } = new();
    public XMLNode Other1 { get; set; } = new();
    public XMLNode Other2 { get; set; } = new();
    public XMLNode Other3 { get; set; } = new();
    public XMLNode IssueNotes { get; set; } = new();
    public XMLNode AveloNotes { get; set; } = new();

    /// <summary>Stores these details; a screen calls it after an edit. Set by whoever hands the details out.</summary>
    [JsonIgnore]
    public Action? SaveDiveLogDetails { get; set; }

    /// <summary>Start and end pressure of tank 0 to 3 as older installations keep them.</summary>
    public (XMLNode Start, XMLNode End) TankPressures(int tankIndex) => tankIndex switch
    {
        0 => (Tank1PressureStart, Tank1PressureEnd),
        1 => (Tank2PressureStart, Tank2PressureEnd),
        2 => (Tank3PressureStart, Tank3PressureEnd),
        3 => (Tank4PressureStart, Tank4PressureEnd),
        _ => throw new ArgumentOutOfRangeException(nameof(tankIndex)),
    };

    /// <summary>Where the dive began, if that is known. Its text is read once, however often it is asked for.</summary>
    public MapWaypoint? GetEntryPoint() => Read(GnssEntryLocation, MapWaypointType.DiveEntry, ref _entryPoint);

    /// <summary>Where the dive ended, if that is known.</summary>
    public MapWaypoint? GetExitPoint() => Read(GnssExitLocation, MapWaypointType.DiveExit, ref _exitPoint);

    private static MapWaypoint? Read(XMLNode? point, MapWaypointType type, ref ReadWaypoint? last)
    {
        if (point?.Value is not { Length: > 0 } text) return null;
        var read = last;
        if (!ReferenceEquals(read?.Text, text)) last = read = new(text, MapWaypointSerializer.ConvertStringToMapWaypoint(text, type));
        return read!.Point;
    }

    /// <param name="Text">The text from which the point was read.</param>
    private sealed record ReadWaypoint(string Text, MapWaypoint? Point);
}
