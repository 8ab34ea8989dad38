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

    /// <summary>Adds a moment, with one value for each curve.</summary>
    public void Add(float time, params ReadOnlySpan<float> values)
    {
        for (var i = 0; i < values.Length; i++)
        {
            MultiSeriesPoints[i].Add(new(time, values[i]));
            MaxValue = Math.Max(MaxValue, values[i]);
        }
    }

    public override void MoveBy(float seconds)
    {
        foreach (var points in MultiSeriesPoints) Move(points, seconds);
    }
}
