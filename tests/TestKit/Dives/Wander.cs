namespace Corvane.TestKit;

/// <summary>Natural unrest: a smooth curve that wanders between −1 and 1, always the same for one seed.</summary>
/// <param name="seed">Which curve.</param>
/// <param name="period">Seconds between its turning points.</param>
internal sealed class Wander(int seed, double period)
{
    private readonly double[] _points = Points(new Random(seed));

    public double At(double seconds) => (Smooth(seconds / period) * 2 + Smooth(seconds / period * 2.7 + 400)) / 3;

    private double Smooth(double position)
    {
        var index = (int)position;
        var part = position - index;
        part = part * part * (3 - 2 * part);
        return double.Lerp(_points[index % _points.Length], _points[(index + 1) % _points.Length], part);
    }

    private static double[] Points(Random random)
    {
        var points = new double[997];
        for (var i = 0; i < points.Length; i++) points[i] = random.NextDouble() * 2 - 1;
        return points;
    }
}
