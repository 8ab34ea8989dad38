namespace Corvane.Dives;

/// <summary>What one transmitter sent for one sample: its status and its pressure in psi.</summary>
public readonly record struct TransmitterReading(int Battery, int Pressure)
{
    /// <summary>As the transmitter sent it: the status in the top four bits, half the pressure in the rest.</summary>
    public int Word => Battery | Pressure / 2;

    /// <summary>False when the dive computer recorded a code that says why there is no pressure.</summary>
    public bool IsValid => DiveLogParserLocalizedUtil.AiPressureIsValid(Battery, Pressure);
}
