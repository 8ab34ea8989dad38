using System.Numerics;

namespace Corvane.LogBook.Graph;

/// <summary>Decompression stops, and the times to the surface.</summary>
internal sealed class GraphDecoData : GraphSeriesData
{
    /// <summary>The samples with a stop; 0 on both sides of a pause between stops.</summary>
    public List<Vector2> DecoStopPoints { get; set; } = [];

    /// <summary>Every sample; 0 without a stop.</summary>
    public List<Vector2> TrackerPoints { get; } = [];

    /// <summary>Minutes at the stop.</summary>
    public List<MessagePoint> MessagePoints { get; } = [];

    public List<MessagePoint> TtsMessagePoints { get; } = [];
    public List<MessagePoint> TtsAtPlusFiveMessagePoints { get; } = [];

    public override float Start => StartOf(TrackerPoints);

    public override void MoveBy(float seconds)
    {
        Move(DecoStopPoints, seconds);
        Move(TrackerPoints, seconds);
        Move(MessagePoints, seconds);
        Move(TtsMessagePoints, seconds);
        Move(TtsAtPlusFiveMessagePoints, seconds);
    }
}
