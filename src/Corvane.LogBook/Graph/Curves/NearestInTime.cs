using System.Runtime.InteropServices;
using OxyPlot;

namespace Corvane.LogBook.Graph;

/// <summary>Finds what lies nearest to a moment in lists that are in order of time; of two equally near, the earlier.</summary>
internal static class NearestInTime
{
    /// <summary>The index of the nearest point, −1 in an empty list.</summary>
    public static int NearestTo(this List<DataPoint> points, double time) => Nearest<DataPoint>(CollectionsMarshal.AsSpan(points), point => point.X, time);

    public static MessagePoint? NearestTo(this List<MessagePoint> messages, double time)
        => Nearest<MessagePoint>(CollectionsMarshal.AsSpan(messages), message => message.TimePoint, time) is >= 0 and var nearest ? messages[nearest] : null;

    /// <summary>
    /// The place on the line through two or more points at a time between its ends. An index of 2.5 is halfway between the third
    /// and the fourth point.
    /// </summary>
    public static (double Index, DataPoint Point) PlaceAt(this List<DataPoint> points, double time)
    {
        var before = points.NearestTo(time);
        if (before > 0 && (points[before].X > time || before == points.Count - 1)) before--;
        var (from, to) = (points[before], points[before + 1]);
        var part = to.X > from.X ? (time - from.X) / (to.X - from.X) : 0;
        return (before + part, new(time, double.Lerp(from.Y, to.Y, part)));
    }

    /// <summary>The part of the line between two times, with its places at both.</summary>
    public static List<DataPoint> Between(this List<DataPoint> points, double from, double to)
    {
        if (points.Count == 0 || to < points[0].X || from > points[^1].X) return [];
        if (points.Count == 1) return points;
        var within = points.FindAll(point => point.X > from && point.X < to);
        return [points.PlaceAt(Math.Max(from, points[0].X)).Point, .. within, points.PlaceAt(Math.Min(to, points[^1].X)).Point];
    }

    private static int Nearest<T>(ReadOnlySpan<T> items, Func<T, double> timeOf, double time)
    {
        var (before, after) = (-1, items.Length);
        while (after - before > 1)
        {
            var middle = (before + after) / 2;
            if (timeOf(items[middle]) < time) before = middle;
            else after = middle;
        }

        if (before < 0) return items.Length > 0 ? 0 : -1;
        return after == items.Length || time - timeOf(items[before]) <= timeOf(items[after]) - time ? before : after;
    }
}
