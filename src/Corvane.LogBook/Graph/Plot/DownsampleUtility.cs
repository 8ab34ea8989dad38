/*
 * Thins out a curve by keeping its ends and one point from each of the equal buckets between them.
 * Each choice depends on the point kept before it and on the average of the bucket after it, so
 * the buckets must be worked through in order.
 */
using System.Numerics;

namespace Corvane.LogBook.Graph;

internal static class DownsampleUtility
{
    /// <summary>
    /// Keeps the points that make the look of a curve, at most <paramref name="threshold"/> of them with the first and the
    /// last: Steinarsson's largest triangle three buckets.
    /// </summary>
    public static List<Vector2> LargestTriangleThreeBuckets(List<Vector2> data, int threshold)
    {
        // A threshold of 0 means no limit. Here the caller gets its own list back, not a copy.
        if (threshold == 0 || threshold >= data.Count) return data;

        // Ten points and a threshold of 6 give 8 / 4 = 2 points to a bucket: indexes 1-2, 3-4, 5-6
        // and 7-8. The size is above 1 whenever the loop runs, so no bucket is empty and Average
        // does not divide by zero.
        var bucketSize = (data.Count - 2d) / (threshold - 2);
        var sampled = new List<Vector2>(threshold) { data[0] };
        for (var bucket = 0; bucket < threshold - 2; bucket++)
        {
            var (from, to) = ((int)(bucket * bucketSize) + 1, (int)((bucket + 1) * bucketSize) + 1);
            // After the last bucket only the final point is left to average, hence the cap at the
            // count.
            var next = Average(data, to, Math.Min((int)((bucket + 2) * bucketSize) + 1, data.Count));
            sampled.Add(LargestTriangle(data, from, to, sampled[^1], next));
        }

        sampled.Add(data[^1]);
        return sampled;
    }

    private static (double Time, double Value) Average(List<Vector2> data, int from, int to)
    {
        var (time, value) = (0d, 0d);
        for (var i = from; i < to; i++) (time, value) = (time + data[i].X, value + data[i].Y);
        return (time / (to - from), value / (to - from));
    }

    private static Vector2 LargestTriangle(List<Vector2> data, int from, int to, Vector2 anchor, (double Time, double Value) next)
    {
        var (largest, corner) = (-1d, data[from]);
        for (var i = from; i < to; i++)
        {
            // Twice the area of the triangle; halving it would not change which is largest. Of
            // equal areas the earliest point is kept.
            var area = Math.Abs((anchor.X - next.Time) * (data[i].Y - anchor.Y) - (anchor.X - data[i].X) * (next.Value - anchor.Y));
            if (area > largest) (largest, corner) = (area, data[i]);
        }

        return corner;
    }
}
