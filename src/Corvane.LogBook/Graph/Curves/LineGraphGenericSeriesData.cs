using System.Numerics;

namespace Corvane.LogBook.Graph;

/// <summary>A series that is a single curve, such as the depth.</summary>
internal sealed class LineGraphGenericSeriesData : GraphSeriesData
{
    /// <summary>The highest point; 0 at time 0 when no value is above 0.</summary>
    public Vector2 MaxValue { get; set; }

    public float MinValue { get; set; }

    /// <summary>False for depths whose unit the log doesn't tell. Of these only the shape of the curve means something.</summary>
    public bool HasUnit { get; set; } = true;

    public float LargestTimePoint { get; set; }
    public List<Vector2> SamplePoints { get; set; } = [];

    public override float Start => StartOf(SamplePoints);

    public override bool IsEmpty => SamplePoints.Count == 0;

    public void Add(float time, float value)
    {
        SamplePoints.Add(new(time, value));
        LargestTimePoint = Math.Max(LargestTimePoint, time);
        if (value > MaxValue.Y) MaxValue = new(time, value);
    }

    public override void MoveBy(float seconds)
    {
        Move(SamplePoints, seconds);
        MaxValue += new Vector2(seconds, 0);
        LargestTimePoint = EndOf(SamplePoints);
    }
}
