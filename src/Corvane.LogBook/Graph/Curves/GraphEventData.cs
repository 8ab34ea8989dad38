namespace Corvane.LogBook.Graph;

/// <summary>Moments of a dive, each with a text.</summary>
internal sealed class GraphEventData : GraphSeriesData
{
    public List<GraphEventDO> EventDataObjectList { get; } = [];

    /// <summary>Seconds by which all events have been moved so far: the dive starts there now.</summary>
    public float OffsetValue { get; private set; }

    public override float Start => OffsetValue;

    public override bool IsEmpty => EventDataObjectList.Count == 0;

    public override void MoveBy(float seconds)
    {
        foreach (var moment in EventDataObjectList) moment.TimePoint += seconds;
        OffsetValue += seconds;
    }
}

/// <summary>One moment of a dive, in seconds since its start, with the diver's tag if it comes from one.</summary>
internal sealed class GraphEventDO(double timePoint, string message)
{
    public double TimePoint { get; set; } = timePoint;
    public string Message { get; } = message;
    public TagInfoEvent? TagInfoEvent { get; init; }
}
