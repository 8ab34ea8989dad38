using System.Numerics;

namespace Corvane.LogBook.Graph;

/// <summary>A curve whose samples may hold a code in place of a reading: unbroken runs of readings, and texts between them.</summary>
internal sealed class GraphValidPointsData : GraphSeriesData
{
    public float MaxValue { get; set; }
    public float MinValue { get; set; }

    /// <summary>All points in order of time, whether or not they are part of a run.</summary>
    public List<Vector2> SamplePoints { get; set; } = [];

    public List<List<Vector2>> ValidDataPointSets { get; } = [];
    public List<MessagePoint> AiMessagePoints { get; } = [];

    /// <summary>The run that the next reading continues.</summary>
    public List<Vector2> CurrentSetBeingAssembled { get; private set; } = [];

    public override float Start => (SamplePoints, AiMessagePoints) switch
    {
        ([var point, ..], [var message, ..]) => Math.Min(point.X, message.TimePoint),
        ([], [var message, ..]) => message.TimePoint,
        _ => StartOf(SamplePoints),
    };

    public override bool IsEmpty => SamplePoints.Count == 0;

    public void AddReading(float time, float value)
    {
        SamplePoints.Add(new(time, value));
        CurrentSetBeingAssembled.Add(new(time, value));
    }

    public void AddMessage(float time, string message)
    {
        AiMessagePoints.Add(new(time, message));
        EndRun();
    }

    public void EndRun()
    {
        if (CurrentSetBeingAssembled.Count == 0) return;
        ValidDataPointSets.Add(CurrentSetBeingAssembled);
        CurrentSetBeingAssembled = [];
    }

    public override void MoveBy(float seconds)
    {
        Move(SamplePoints, seconds);
        foreach (var run in ValidDataPointSets) Move(run, seconds);
        Move(AiMessagePoints, seconds);
    }
}
