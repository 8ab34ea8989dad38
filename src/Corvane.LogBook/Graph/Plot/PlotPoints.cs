/*
 * Converts points to OxyPlot's type in a new list, keeping their order.
 */
using System.Numerics;
using OxyPlot;

namespace Corvane.LogBook.Graph;

internal static class PlotPoints
{
    public static List<DataPoint> ToDataPoints(this List<Vector2> points) => points.ConvertAll(point => new DataPoint(point.X, point.Y));
}
