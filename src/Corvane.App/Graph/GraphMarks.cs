/*
 * Paints over the plot purely from the plot's current model and selection, in the same pixels as
 * the plot area. Render draws the hovered moment first, then shades both sides of a selected
 * stretch, and puts the marks of its ends on top. It has to be invalidated when the selection
 * changes, which GraphInfoLayer does.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;
using Corvane.App.Theme;
using Corvane.LogBook.Graph;

namespace Corvane.App.Graph;

/// <summary>
/// Marks the moment at the pointer with a line, or the stretch that the diver has selected by shading everything around it.
/// </summary>
internal sealed class GraphMarks(PlotRenderInterface plot) : Control
{
    private const double RadiusOfRing = 4.5;

    private static readonly IBrush Shade = new SolidColorBrush(CorvaneColorPallete.WindowBackgroundColor, 0.7).ToImmutable();
    private static readonly IBrush Ground = new SolidColorBrush(CorvaneColorPallete.WindowBackgroundColor).ToImmutable();
    private static readonly IBrush Accent = new SolidColorBrush(CorvaneColorPallete.CorvaneBlue).ToImmutable();
    private static readonly IPen Line = new Pen(Accent, 1.5).ToImmutable();

    public override void Render(DrawingContext context)
    {
        if (plot.ActualModel is not { PlotArea: var area }) return;
        if (plot.Selection.Hover is { } moment) DrawMoment(moment);
        if (plot.Selection.Selection is not var (left, right)) return;
        // With an area from 50 to 650 and ends at 200 and 300, the shades cover 50 to 200 and 300
        // to 650.
        context.FillRectangle(Shade, new Rect(new Point(area.Left, area.Top), new Point(left.Pointer.X, area.Bottom)));
        context.FillRectangle(Shade, new Rect(new Point(right.Pointer.X, area.Top), new Point(area.Right, area.Bottom)));
        foreach (var end in new[] { left, right })
        {
            DrawMoment(end);
            context.DrawRectangle(Accent, null, new Rect(end.Pointer.X - 3, area.Center.Y - 12, 6, 24), 3, 3);
        }

        void DrawMoment(GraphInfoPanel panel)
        {
            // The line stands at the pointer's x, but the ring sits at the height of the profile,
            // not of the pointer.
            var (x, y) = (panel.Pointer.X, panel.OnProfile.Y);
            context.DrawLine(Line, new Point(x, area.Top), new Point(x, area.Bottom));
            // The profile may lie outside the visible area at this moment, and then only the line
            // is drawn.
            if (area.Contains(x, y)) context.DrawEllipse(Ground, Line, new Point(x, y), RadiusOfRing, RadiusOfRing);
        }
    }
}
