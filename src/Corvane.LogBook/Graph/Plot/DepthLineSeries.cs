/*
 * Fills the region between the curve and depth zero, then lets the base class draw the line, which
 * so stays on top of the fill. A recording context gets a polygon that fades between the surface
 * and the bottom of the plot, any other a plain one.
 */
using OxyPlot;
using OxyPlot.Series;

namespace Corvane.LogBook.Graph;

/// <summary>The profile of a dive, with the water above the diver filled.</summary>
internal sealed class DepthLineSeries : LineSeries
{
    private readonly List<ScreenPoint> _area = [];

    public OxyColor Fill { get; set; } = OxyColors.Undefined;

    protected override void RenderLine(IRenderContext rc, IList<ScreenPoint> pointsToRender)
    {
        var surface = YAxis.Transform(0);
        _area.Clear();
        // The first and last points are repeated at the height of the surface to close the
        // polygon, so pointsToRender must not be empty.
        _area.Add(new(pointsToRender[0].X, surface));
        _area.AddRange(pointsToRender);
        _area.Add(new(pointsToRender[^1].X, surface));
        if (rc is StrokeRenderInstructionFactory recorder) recorder.DrawFadingPolygon(_area, Fill, surface, PlotModel.PlotArea.Bottom);
        else rc.DrawPolygon(_area, Fill, OxyColors.Undefined, 0, EdgeRenderingMode);
        base.RenderLine(rc, pointsToRender);
    }
}
