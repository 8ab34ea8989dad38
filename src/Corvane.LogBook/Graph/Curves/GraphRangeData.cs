using System.Numerics;

namespace Corvane.LogBook.Graph;

/// <summary>
/// One line of many dives, such as a tank's pressure: the highest, the average and the lowest value at every moment, each with a
/// text that says which dives it is from.
/// </summary>
internal sealed class GraphRangeData : GraphSeriesData
{
    public GraphSeriesSubtype SubType { get; init; }
    public float MaxValue { get; set; }
    public float LargestTimePoint { get; set; }
    public List<Vector2> MaxSeriesPoints { get; } = [];
    public List<Vector2> AverageSeriesPoints { get; } = [];
    public List<Vector2> MinimumSeriesPoints { get; } = [];

    /// <summary>Texts of the highest values.</summary>
    public List<MessagePoint> SeriesMessages_1 { get; } = [];

    /// <summary>Texts of the averages.</summary>
    public List<MessagePoint> SeriesMessages_2 { get; } = [];

    /// <summary>Texts of the lowest values.</summary>
    public List<MessagePoint> SeriesMessages_3 { get; } = [];

    public override float Start => StartOf(MaxSeriesPoints);

    public override bool IsEmpty => MaxSeriesPoints.Count == 0;

    public override void MoveBy(float seconds)
    {
        Move(MaxSeriesPoints, seconds);
        Move(AverageSeriesPoints, seconds);
        Move(MinimumSeriesPoints, seconds);
        Move(SeriesMessages_1, seconds);
        Move(SeriesMessages_2, seconds);
        Move(SeriesMessages_3, seconds);
        LargestTimePoint += seconds;
    }
}
