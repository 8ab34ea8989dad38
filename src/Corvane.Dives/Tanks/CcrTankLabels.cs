namespace Corvane.Dives;

/// <summary>Names of a rebreather's two high-pressure cylinders.</summary>
public static class CcrTankLabels
{
    public const string DiluentPressureName = "HpDilPressure";
    public const string O2PressureName = "HpO2Pressure";
}
