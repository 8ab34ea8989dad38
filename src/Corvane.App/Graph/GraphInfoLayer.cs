using Avalonia;
using Avalonia.Controls;
using Corvane.LogBook.Graph;

namespace Corvane.App.Graph;

/// <summary>What lies over a plot: the mark at the pointer and the panels that say what the dive was like there.</summary>
public sealed class GraphInfoLayer : Panel
{
    private const double Gap = 14;

    private readonly GraphInfoDisplayPanel _hover = new();
    private readonly GraphInfoDisplayPanel _left = new();
    private readonly GraphInfoDisplayPanel _right = new();

    [ResolveByName]
    public PlotRenderInterface? Plot
    {
        get;
        set
        {
            field = value!;
            var marks = new GraphMarks(field) { IsHitTestVisible = false };
            Children.AddRange([marks, _hover, _left, _right]);
            _left.OfferReset(ShowWholeDive);
            _right.OfferReset(ShowWholeDive);
            field.Selection.Changed += () =>
            {
                _hover.Show(field.Selection.Hover, Bounds.Height);
                _left.Show(field.Selection.Selection?.Left, Bounds.Height);
                _right.Show(field.Selection.Selection?.Right, Bounds.Height);
                marks.InvalidateVisual();
                InvalidateArrange();
            };
        }
    }

    protected override Size ArrangeOverride(Size finalSize)
    {
        var area = new Rect(finalSize);
        foreach (var child in Children)
        {
            child.Arrange(child is not GraphInfoDisplayPanel { Panel.Pointer: var pointer } panel ? area
                : panel == _hover && GraphPreferences.GetInfoPanelPositionPreference() is var position and > 0 ? PlaceInCorner(panel.DesiredSize, area, position)
                : Place(panel, area, new Point(pointer.X, pointer.Y)));
        }

        return finalSize;
    }

    private static Rect PlaceInCorner(Size size, Rect area, int position)
        => new(new Point(position == (int)GraphPanelPositionPreference.Left ? 0 : area.Width - size.Width, 0), size);

    /// <summary>
    /// Places a panel above and beside the pointer, where it covers neither what the diver points at nor the selected stretch.
    /// </summary>
    private Rect Place(GraphInfoDisplayPanel panel, Rect area, Point pointer)
    {
        var size = panel.DesiredSize;
        var (left, right, room) = (pointer.X - Gap - size.Width, pointer.X + Gap, area.Width - size.Width);
        var x = panel == _left ? PlaceEnds(area).Left
            : panel == _right ? PlaceEnds(area).Right
            : right <= room || left < 0 ? right : left;
        return new(new Point(Fit(x, room), Fit(pointer.Y - size.Height, area.Height - size.Height)), size);
    }

    /// <summary>Each on its own side of the stretch. Where one has no room there, both stand on the other side, in the same order.</summary>
    private (double Left, double Right) PlaceEnds(Rect area)
    {
        var (first, second) = (_left.DesiredSize.Width, _right.DesiredSize.Width);
        var (before, after) = (_left.Panel!.Pointer.X - Gap, _right.Panel!.Pointer.X + Gap);
        if (before < first && after + first + Gap + second <= area.Width) return (after, after + first + Gap);
        if (after + second > area.Width && before - second - Gap - first >= 0) return (before - second - Gap - first, before - second);
        return (before - first, after);
    }

    private static double Fit(double place, double room) => Math.Clamp(place, 0, Math.Max(0, room));

    private void ShowWholeDive()
    {
        Plot!.ActualModel?.ResetAllAxes();
        Plot.InvalidatePlot(false);
        Plot.Selection.ResetZoomFeature();
    }
}
