namespace Corvane.LogBook.Graph;

/// <summary>
/// One line of many dives, such as a tank's pressure: the highest, the average and the lowest value at every moment, each with a
/// text that says which dives it is from.
/// </summary>
internal sealed class GraphRangeData : GraphSeriesData
{
    public GraphSeriesSubtype SubType { get; init; }
    public float MaxValue { get; init; }
    public GraphValidPointsData Highest { get; } = new();
    public GraphValidPointsData Average { get; } = new();
    public GraphValidPointsData Lowest { get; } = new();

    public float LargestTimePoint => EndOf(Highest.SamplePoints);

    public override float Start => Highest.Start;

    public override bool IsEmpty => Highest.IsEmpty;

    public override void MoveBy(float seconds)
    {
        Highest.MoveBy(seconds);
        Average.MoveBy(seconds);
        Lowest.MoveBy(seconds);
    }
}
