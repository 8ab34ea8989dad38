namespace Corvane.TestKit;

/// <summary>What a dive computer shows about decompression. Depths in metres, times in minutes.</summary>
internal readonly record struct DecoFigures(int NoDecoLimit, int StopDepth, int StopMinutes, int TimeToSurface, int AtPlusFive, int Ceiling, int Gf99);

/// <summary>The decompression part of a dive computer: tissues with gradient factors, and the way up that follows from them.</summary>
/// <param name="tissues">The diver's body, as an earlier dive may have left it.</param>
/// <param name="water">Ambient pressure by depth.</param>
/// <param name="gradientFactors">Low and high, in percent.</param>
/// <param name="lastStop">Depth of the last stop in metres.</param>
/// <param name="breathAt">What the diver will breathe at a depth on the way up.</param>
internal sealed class DecoComputer(Tissues tissues, Water water, (int Low, int High) gradientFactors, int lastStop, Func<double, Breath> breathAt)
{
    private const int StopStep = 3;
    private const double AscentRate = 9;
    private const int LongestShown = 99;
    private const int OnGassing = 255;

    /// <summary>The depth at which the low gradient factor applies; from there it rises to the high one at the surface.</summary>
    private double _deepestCeiling = lastStop;

    public Tissues Tissues => tissues;

    public void Breathe(Breath breath, double depth, double minutes)
    {
        tissues.Breathe(breath, water.Pressure(depth), minutes);
        _deepestCeiling = Math.Max(_deepestCeiling, water.Depth(tissues.Tolerated(gradientFactors.Low / 100.0)));
    }

    public DecoFigures Figures(Breath breath, double depth)
    {
        var ambient = water.Pressure(depth);
        var (stop, minutes, toSurface) = WayUp(tissues.Copy(), depth);
        var later = tissues.Copy();
        later.Breathe(breath, ambient, 5);
        var gf99 = tissues.GradientFactor(ambient) * 100;
        return new(
            stop > 0 ? 0 : NoDecoLimit(breath, ambient),
            stop,
            minutes,
            toSurface,
            WayUp(later, depth).ToSurface,
            Shallowest(tissues, 1, 1),
            gf99 > 0 ? (int)gf99 : OnGassing);
    }

    private int NoDecoLimit(Breath breath, double ambient)
    {
        var later = tissues.Copy();
        var minutes = 0;
        while (minutes < LongestShown)
        {
            later.Breathe(breath, ambient, 1);
            if (FirstStop(later) > 0) break;
            minutes++;
        }

        return minutes;
    }

    /// <summary>The first stop, the minutes to spend there, and those until the surface.</summary>
    private (int Stop, int Minutes, int ToSurface) WayUp(Tissues body, double depth)
    {
        var firstStop = FirstStop(body);
        var (firstMinutes, total) = (0, 0.0);
        for (var stop = firstStop; stop > 0;)
        {
            total += Ascend(body, depth, stop);
            depth = stop;
            stop = stop <= lastStop ? 0 : stop - StopStep;
            var minutes = 0;
            do
            {
                body.Breathe(breathAt(depth), water.Pressure(depth), 1);
                minutes++;
            }
            while (!Allows(body, stop));
            total += minutes;
            if (firstMinutes == 0) firstMinutes = minutes;
        }

        return (firstStop, firstMinutes, (int)Math.Ceiling(total + depth / AscentRate));
    }

    private double Ascend(Tissues body, double from, double to)
    {
        var minutes = Math.Max(0, from - to) / AscentRate;
        body.Breathe(breathAt(from), water.Pressure((from + to) / 2), minutes);
        return minutes;
    }

    private int FirstStop(Tissues body) => Shallowest(body, lastStop, StopStep);

    /// <summary>The shallowest depth that the body may go to now: the surface, or one of the given.</summary>
    private int Shallowest(Tissues body, int first, int step)
    {
        var depth = 0;
        while (!Allows(body, depth)) depth = depth == 0 ? first : depth + step;
        return depth;
    }

    private bool Allows(Tissues body, int depth) => body.Tolerated(GradientFactorAt(depth)) <= water.Pressure(depth);

    /// <summary>From the low factor at the deepest ceiling to the high one at the surface.</summary>
    private double GradientFactorAt(double depth)
        => (gradientFactors.High + (gradientFactors.Low - gradientFactors.High) * Math.Min(1, depth / _deepestCeiling)) / 100;
}
