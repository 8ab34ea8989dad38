using System.Numerics;

namespace Corvane.LogBook.Graph;

/// <summary>Several curves with a common axis, such as the gases breathed.</summary>
internal sealed class LineGraphMultiSeriesListData : GraphSeriesData
{
    public float MaxValue { get; set; }
    public float MinValue { get; set; }

    /// <summary>The points of each curve, in the order of the series' subtypes.</summary>
    public List<List<Vector2>> MultiSeriesPoints { get; init; } = [];

    public override float Start => MultiSeriesPoints.Count > 0 ? StartOf(MultiSeriesPoints[0]) : 0;

    public override bool IsEmpty => MultiSeriesPoints.All(points => points.Count == 0);

    /// <summary>Adds a moment, with a value for each curve that has one.</summary>
    public void Add(float time, params ReadOnlySpan<float?> values)
    {
        for (var i = 0; i < values.Length; i++)
        {
            if (values[i] is not { } value) continue;
            MultiSeriesPoints[i].Add(new(time, value));
            MaxValue = Math.Max(MaxValue, value);
        }
    }

    public override void MoveBy(float seconds)
    {
        foreach (var points in MultiSeriesPoints) Move(points, seconds);
    }
}
