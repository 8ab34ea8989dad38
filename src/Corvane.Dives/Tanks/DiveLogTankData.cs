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
}
