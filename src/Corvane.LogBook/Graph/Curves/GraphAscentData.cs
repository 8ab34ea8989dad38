using System.Numerics;

namespace Corvane.LogBook.Graph;

/// <summary>Ascent rates, positive on the way up.</summary>
internal sealed class GraphAscentData : GraphSeriesData
{
    public List<Vector2> AscentSamples { get; } = [];

    /// <summary>The fastest rate in either direction.</summary>
    public float MaxAscent { get; private set; }

    /// <summary>The rates of a freedive are per second, not per minute.</summary>
    public bool IsFreedive { get; init; }

    public override float Start => StartOf(AscentSamples);

    public override bool IsEmpty => AscentSamples.Count == 0;

    public void Add(float time, float rate)
    {
        AscentSamples.Add(new(time, rate));
        MaxAscent = Math.Max(MaxAscent, Math.Abs(rate));
    }

    public override void MoveBy(float seconds) => Move(AscentSamples, seconds);
}
