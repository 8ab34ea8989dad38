namespace Corvane.Dives;

/// <summary>State of the partner's air system from one sample to the next: pressures in bar, volumes in litres, air in moles, kelvin.</summary>
public sealed class AveloModeData
{
    /// <summary>Seconds between samples.</summary>
    public int Interval { get; internal set; }

    /// <summary>Air in the system.</summary>
    public double N { get; internal set; }

    /// <summary>Air in the system at the first usable pressure.</summary>
    public double InitialN { get; internal set; }

    public double InitialBladderVolume { get; internal set; }
    public double BladderVolume { get; internal set; }
    public double InitialWetsuitBuoyancy { get; internal set; }
    public double WetsuitBuoyancy { get; internal set; }
    public double NetBuoyancy { get; internal set; }
    public double NeutralByoyancyBookmark { get; internal set; }
    public double WaterDensity { get; internal set; }
    public double InitialPressure { get; internal set; }
    public double Temp { get; internal set; }
    public AveloPumpStatus PumpStatus { get; internal set; }

    /// <summary>Whether a usable pressure has been seen.</summary>
    public bool PressureInit { get; internal set; }

    /// <summary>Whether the diver has not yet gone below half a metre.</summary>
    public bool Predive { get; internal set; }

    /// <summary>Air at the last sample at which the pump was idle, null after it has worked.</summary>
    public double? PreviousAir { get; internal set; }

    /// <summary>The last two pressures.</summary>
    public AveloDataWindowModel PressureDataWindow { get; internal set; } = new(0, 0);

    /// <summary>Consumption over the last minute, in moles per minute.</summary>
    public AveloDataWindowModel SacRateDataWindow { get; internal set; } = new(0, 0);
}
