/*
 * Follows the oxygen in a rebreather's loop through a dive, step by step. Breathe has to be called
 * in the order of time, because it compares the ambient pressure with that of the call before. The
 * properties and Millivolts then give the state after that step.
 */
namespace Corvane.TestKit;

/// <summary>The loop of a closed-circuit rebreather: oxygen is used up and added, three sensors watch, two small cylinders empty.</summary>
internal sealed class BreathingLoop(Rebreather rebreather, Water water)
{
    private const double Volume = 7;
    private const double CylinderLitres = 3;
    private const double OxygenUse = 0.95;

    private static readonly double[] MillivoltsPerBar = [52.3, 49.1, 54.8];

    private readonly Wander[] _sensorNoise = [new(71, 45), new(72, 60), new(73, 38)];
    private double _ambient = water.Pressure(0);

    public double Oxygen { get; private set; } = rebreather.LowSetPoint;
    public double SetPoint { get; private set; } = rebreather.LowSetPoint;
    public int SolenoidFired { get; private set; }
    public double OxygenBar { get; private set; } = 196;
    public double DiluentBar { get; private set; } = 188;

    public Breath Breath => new(rebreather.Diluent, Oxygen);

    public void Breathe(double depth, double minutes)
    {
        // Between 1 m and the switch depth the set point stays as it was, so the high one lasts
        // through the ascent.
        if (depth >= rebreather.SwitchDepth) SetPoint = rebreather.HighSetPoint;
        else if (depth < 1) SetPoint = rebreather.LowSetPoint;

        var ambient = water.Pressure(depth);
        var change = ambient - _ambient;
        if (change > 0)
        {
            Oxygen += change * rebreather.Diluent.O2Percent / 100;
            DiluentBar -= change * Volume / CylinderLitres;
        }
        else
        {
            // On the way up the diver vents the loop.
            Oxygen *= ambient / _ambient;
        }

        _ambient = ambient;
        Oxygen -= OxygenUse * minutes / Volume;
        OxygenBar -= OxygenUse * minutes / CylinderLitres;
        // At most three shots of 0.035 bar fit into one call. The target is capped at 95 % of
        // ambient: at 2 m, with about 1.21 bar, a set point of 1.3 is followed to about 1.15.
        for (SolenoidFired = 0; SolenoidFired < 3 && Oxygen < Math.Min(SetPoint, ambient * 0.95); SolenoidFired++)
        {
            Oxygen += 0.035;
            OxygenBar -= 0.035 * Volume / CylinderLitres / 10;
        }
    }

    public int Millivolts(int sensor, double second)
        => (int)Math.Round(Oxygen * MillivoltsPerBar[sensor] * (1 + 0.015 * _sensorNoise[sensor].At(second)));
}
