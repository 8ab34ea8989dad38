using System.Numerics;

namespace Corvane.LogBook.Graph;

/// <summary>
/// One line of one dive. The lines of several dives are read side by side from start to end, though their samples differ in time.
/// </summary>
/// <param name="runs">The unbroken runs of readings, in order of time.</param>
internal sealed class CurveInRange(IReadOnlyList<IReadOnlyList<Vector2>> runs, float maxValue, string diveName)
{
    private readonly Vector2[] _points = Join(runs);

    private int _next;

    public bool IsEmpty => _points.Length == 0;

    public float MaxValue => maxValue;

    public string DiveName => diveName;

    /// <summary>Goes on to the first sample after <paramref name="time"/> and returns when that is; infinity at the end.</summary>
    public float GoPast(float time)
    {
        while (_next < _points.Length && _points[_next].X <= time) _next++;
        return _next < _points.Length ? _points[_next].X : float.PositiveInfinity;
    }

    /// <summary>The value on the straight line up to the next sample; none outside the runs.</summary>
    public float? ValueAt(float time)
    {
        if (_next == _points.Length) return null;
        var to = _points[_next];
        if (to.X == time) return to.Y;
        if (_next == 0) return null;
        var from = _points[_next - 1];
        return float.Lerp(from.Y, to.Y, (time - from.X) / (to.X - from.X)) is var value && !float.IsNaN(value) ? value : null;
    }

    /// <summary>Ends each run with a point that is no number, so that no line leads on to the next.</summary>
    private static Vector2[] Join(IReadOnlyList<IReadOnlyList<Vector2>> runs) => runs.Count == 1
        ? [.. runs[0]]
        : [.. runs.SelectMany(run => run.Append(new(run[^1].X, float.NaN)))];
}
