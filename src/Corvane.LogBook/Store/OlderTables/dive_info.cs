namespace Corvane.LogBook.Store;

/// <summary>What the diver noted about a dive in the maker's older desktop application. Only read.</summary>
internal sealed class dive_info
{
    [PrimaryKey, AutoIncrement] public int id { get; set; }
    [Unique] public long diveId { get; set; }
    public string? date { get; set; }
    public string? location { get; set; }
    public string? site { get; set; }
    public string? buddy { get; set; }

    // Positions in that application's lists of choices; 0 when none was made.
    public int environment { get; set; }
    public int platform { get; set; }
    public int dress { get; set; }
    public int apparatus { get; set; }
    public int breathingGas { get; set; }
    public int decompression { get; set; }
    public int thermalComfort { get; set; }
    public int workload { get; set; }
    public int problems { get; set; }
    public int equipmentMalfunctions { get; set; }
    public int anySymptoms { get; set; }
    public int exposureToAltitude { get; set; }

    public string? custom1 { get; set; }
    public string? custom2 { get; set; }
    public string? custom3 { get; set; }
    public string? notes { get; set; }

    /// <summary>Unix seconds.</summary>
    public int timestamp { get; set; }
}
