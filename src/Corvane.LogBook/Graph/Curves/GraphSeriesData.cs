using System.Numerics;
using System.Runtime.InteropServices;

namespace Corvane.LogBook.Graph;

/// <summary>
/// What one dive has for one series. A point is a time in seconds since the start of the dive and a value in the
/// diver's unit; moving the data moves all its times.
/// </summary>
public abstract class GraphSeriesData
{
    /// <summary>
    /// Seconds by which the first point follows the start of the dive, as a sensor may wake up late. Noted when the data are made,
    /// because points that have been moved no longer tell.
    /// </summary>
    public float Lag { get; private set; }

    /// <summary>Time of the first point, after all moves so far.</summary>
    public abstract float Start { get; }

    /// <summary>Whether there is neither a reading nor a text to show.</summary>
    public abstract bool IsEmpty { get; }

    public abstract void MoveBy(float seconds);

    /// <summary>Moves the data to where they belong in a dive that begins at <paramref name="diveStart"/>.</summary>
    public virtual void PlaceInDive(float diveStart)
    {
        if (diveStart + Lag - Start is not 0 and var seconds) MoveBy(seconds);
    }

    public virtual void NoteLag() => Lag = Start;

    protected static float StartOf(List<Vector2> points) => points.Count > 0 ? points[0].X : 0;

    protected static float EndOf(List<Vector2> points) => points.Count > 0 ? points[^1].X : 0;

    protected static void Move(List<Vector2> points, float seconds)
    {
        // Rounded to the millisecond, so that moving points there and back changes nothing.
        foreach (ref var point in CollectionsMarshal.AsSpan(points)) point.X = MathF.Round(point.X + seconds, 3);
    }

    protected static void Move(List<MessagePoint> messages, float seconds)
    {
        foreach (ref var message in CollectionsMarshal.AsSpan(messages)) message = message with { TimePoint = message.TimePoint + seconds };
    }
}
