using System.Numerics;

namespace Corvane.LogBook.Graph;

/// <summary>Decompression stops, and the times to the surface.</summary>
internal sealed class GraphDecoData : GraphSeriesData
{
    /// <summary>Depth of the stop in every sample that has one, and 0 at both ends of a pause between stops.</summary>
    public List<Vector2> DecoStopPoints { get; set; } = [];

    /// <summary>Depth of the stop in every sample, 0 where there is none.</summary>
    public List<Vector2> TrackerPoints { get; } = [];

    /// <summary>How many minutes to stay at the stop.</summary>
    public List<MessagePoint> MessagePoints { get; } = [];

    public List<MessagePoint> TtsMessagePoints { get; } = [];
    public List<MessagePoint> TtsAtPlusFiveMessagePoints { get; } = [];

    public override float Start => StartOf(TrackerPoints);

    public override bool IsEmpty => TrackerPoints.Count == 0;

    public override void MoveBy(float seconds)
    {
        Move(DecoStopPoints, seconds);
        Move(TrackerPoints, seconds);
        Move(MessagePoints, seconds);
        Move(TtsMessagePoints, seconds);
        Move(TtsAtPlusFiveMessagePoints, seconds);
    }
}
