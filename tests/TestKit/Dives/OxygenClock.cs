namespace Corvane.TestKit;

/// <summary>Oxygen load of the central nervous system in percent, after the NOAA limits for single exposures.</summary>
internal sealed class OxygenClock(double percent)
{
    private const double HalfTimeAtSurface = 90;

    // Minutes allowed at 0.5, 0.6 … 1.6 bar of oxygen.
    private static readonly double[] Limits = [900, 720, 570, 450, 360, 300, 240, 210, 180, 150, 120, 45];

    public double Percent { get; private set; } = percent;

    public void Breathe(double oxygen, double minutes)
    {
        if (oxygen < 0.5) return;
        var position = Math.Min((oxygen - 0.5) * 10, Limits.Length - 1.001);
        var index = (int)position;
        Percent += minutes / double.Lerp(Limits[index], Limits[index + 1], position - index) * 100;
    }

    public void Rest(double minutes) => Percent *= Math.Pow(2, -minutes / HalfTimeAtSurface);
}
