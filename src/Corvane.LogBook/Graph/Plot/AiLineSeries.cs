/*
 * Draws the unbroken stretches of readings as separate lines and bridges each gap between two of
 * them with a fainter straight line. Render takes its curves from ValidDataPointSets, and
 * GetNearestStringToX weighs those same stretches against AiMessagePoints. Both index into the
 * stretches without a check, so none may be empty.
 */
using OxyPlot;
using OxyPlot.Series;

namespace Corvane.LogBook.Graph;

/// <summary>A line with gaps where the dive computer had no reading; a text there says why.</summary>
internal sealed class AiLineSeries : LineSeries
{
    private const double ShareOfGap = 0.47;

    /// <summary>The unbroken stretches in order of time.</summary>
    public List<List<DataPoint>> ValidDataPointSets { get; set; } = [];

    public List<MessagePoint> AiMessagePoints { get; set; } = [];

    public override void Render(IRenderContext rc)
    {
        VerifyAxes();
        List<DataPoint>? former = null;
        foreach (var stretch in ValidDataPointSets)
        {
            // Comes before the test of visibility, since a gap can cross the view while the
            // stretches on both its sides lie outside.
            if (former is not null) RenderGap(rc, former[^1], stretch[0]);
            former = stretch;
            if (stretch[^1].X >= XAxis.ClipMinimum && stretch[0].X <= XAxis.ClipMaximum) RenderPoints(rc, stretch);
        }

        if (LabelFormatString is not null) RenderPointLabels(rc);
        if (LineLegendPosition != LineLegendPosition.None && ActualPoints.Count > 0 && !string.IsNullOrEmpty(Title)) RenderLegendOnLine(rc);
    }

    /// <summary>The text at the pointer's time; none when a reading is nearer.</summary>
    public string? GetNearestStringToX(ScreenPoint point)
    {
        var time = InverseTransform(point).X;
        if (AiMessagePoints.NearestTo(time) is not { } message) return null;
        var distance = Math.Abs(message.TimePoint - time);
        // With a text at 100 and the pointer at 104, a reading at 107 is nearer (3 against 4) and
        // hides the text; at an equal distance the text wins.
        foreach (var stretch in ValidDataPointSets)
            if (Math.Abs(stretch[stretch.NearestTo(time)].X - time) < distance) return null;
        return message.Message;
    }

    private void RenderGap(IRenderContext rc, DataPoint from, DataPoint to)
    {
        if (to.X < XAxis.ClipMinimum || from.X > XAxis.ClipMaximum) return;
        // An opaque line of alpha 255 gets a gap of alpha 119, as the cast cuts off the fraction.
        rc.DrawLine([Transform(from), Transform(to)], OxyColor.FromAColor((byte)(ActualColor.A * ShareOfGap), ActualColor), StrokeThickness, EdgeRenderingMode, null, LineJoin);
    }
}
