using System.Numerics;

namespace Corvane.LogBook.Graph;

/// <summary>
/// One line of one dive. The lines of several dives are read side by side from start to end, though their samples differ in time.
/// </summary>
internal sealed class CurveInRange(IReadOnlyList<Vector2> points, float maxValue, string diveName)
{
    private int _next;

    public IReadOnlyList<Vector2> Points => points;

    public float MaxValue => maxValue;

    public string DiveName => diveName;

    /// <summary>Goes on to the first sample after <paramref name="time"/> and returns when that is; infinity at the end.</summary>
    public float GoPast(float time)
    {
        while (_next < points.Count && points[_next].X <= time) _next++;
        return _next < points.Count ? points[_next].X : float.PositiveInfinity;
    }

    /// <summary>The value on the straight line up to the next sample; none before the first and after the last.</summary>
    public float? ValueAt(float time)
    {
        if (_next == points.Count) return null;
        var to = points[_next];
        if (to.X == time) return to.Y;
        if (_next == 0) return null;
        var from = points[_next - 1];
        return float.Lerp(from.Y, to.Y, (time - from.X) / (to.X - from.X));
    }
}
