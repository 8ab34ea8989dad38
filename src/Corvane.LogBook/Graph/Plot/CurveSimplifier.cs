using OxyPlot;

namespace Corvane.LogBook.Graph;

internal static class CurveSimplifier
{
    // In pixels. A curve that is off by so little looks the same, even while it moves.
    private const double Tolerance = 0.25;

    /// <summary>
    /// Leaves out the points that lie on the line between their neighbours, so that a long dive is drawn as fast as a
    /// short one: a point is needed once no straight line from the last one passes all points since.
    /// </summary>
    public static void Simplify(List<ScreenPoint> points, List<ScreenPoint> simplified)
    {
        if (points.Count == 0) return;
        var anchor = points[0];
        simplified.Add(anchor);
        var (lowest, highest) = (double.NegativeInfinity, double.PositiveInfinity);
        for (var i = 1; i < points.Count; i++)
        {
            var width = points[i].X - anchor.X;
            var slope = (points[i].Y - anchor.Y) / width;
            if (i > 1 && !(slope >= lowest && slope <= highest))
            {
                anchor = points[i - 1];
                simplified.Add(anchor);
                (lowest, highest) = (double.NegativeInfinity, double.PositiveInfinity);
                width = points[i].X - anchor.X;
                slope = (points[i].Y - anchor.Y) / width;
            }

            lowest = Math.Max(lowest, slope - Tolerance / width);
            highest = Math.Min(highest, slope + Tolerance / width);
        }

        if (points.Count > 1) simplified.Add(points[^1]);
    }
}
