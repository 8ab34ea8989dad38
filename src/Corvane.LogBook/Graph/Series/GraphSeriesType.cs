namespace Corvane.LogBook.Graph;

/// <summary>
/// All that the dive graph can draw, one bit each so that they can be held as a set. The names are stored as preference
/// keys and the values in sets, so neither may change.
/// </summary>
[Flags]
public enum GraphSeriesType
{
    None = 0,
    Time = 1,
    Depth = 2,
    Deco = 4,
    Temperature = 8,
    GF99 = 16,

    /// <summary>Partial pressures of oxygen, helium and nitrogen.</summary>
    O2H2N2 = 32,

    Pressure = 64,

    /// <summary>Millivolts of a rebreather's three oxygen sensors.</summary>
    O2Sensor = 256,

    Sac = 512,
    Ascent = 1024,
    GasSwitches = 2048,
    Cns = 4096,
    Events = 8192,

    /// <summary>A rebreather's diluent and oxygen cylinders.</summary>
    CCR = 16384,

    GasDensity = 32768,
    CO2 = 65536,
    NDL = 131072,
    PressureRate = 262144,
    Milestones = 524288,
    AveloBuoyancy = 2097152,
    AveloPercentAir = 4194304,
    AveloRMV = 8388608,
    AveloPumpingStatus = 16777216,
}
