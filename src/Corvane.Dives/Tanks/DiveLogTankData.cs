using Newtonsoft.Json;

namespace Corvane.Dives;

/// <summary>One tank of a dive: its gas, its transmitter, and its pressures in psi as text, empty when unknown.</summary>
public sealed class DiveLogTankData
{
    public string? StartPressurePSI { get; set; } = "";
    public string? EndPressurePSI { get; set; } = "";
    public DiveGasProfile? GasProfile { get; set; }
    public DiveTransmitterModel? DiveTransmitter { get; set; }
    public float SurfacePressureMBar { get; set; }
    public int Salinity { get; set; }

    /// <summary>When the diver chose the gas, in Unix milliseconds; 0 if never. None in what older installations have written.</summary>
    [JsonProperty(NullValueHandling = NullValueHandling.Ignore)]
    public long? GasEdited { get; set; }

    // Likewise. Pressures with a field of their own in the details have their times there.
    [JsonProperty(DefaultValueHandling = DefaultValueHandling.Ignore)]
    public long StartEdited { get; set; }

    [JsonProperty(DefaultValueHandling = DefaultValueHandling.Ignore)]
    public long EndEdited { get; set; }

    /// <summary>Some dive computers record 0 for a tank that they know nothing of.</summary>
    [JsonIgnore]
    public bool HasPressure => IsPressure(StartPressurePSI) || IsPressure(EndPressurePSI);

    private static bool IsPressure(string? text) => UnitConverter.ConvertUserGasStringToValue(text, out var psi) && psi > 0;
}
