using OxyPlot;
using OxyPlot.Series;

namespace Corvane.LogBook.Graph;

/// <summary>A bar from zero to every value. Longer bars are deeper in colour, and those below zero have other colours.</summary>
internal sealed class LinearColourBarSeries : DataPointSeries
{
    private readonly List<OxyRect> _rectangles = [];
    private readonly List<int> _rectanglesPointIndexes = [];
    private (OxyColor, OxyColor, OxyColor, OxyColor) _originalColours;
    private OxyColor _defaultColor;

    public OxyColor FillColor { get; set; } = OxyColors.Automatic;
    public OxyColor FillColorDeep { get; set; } = OxyColors.Automatic;
    public OxyColor NegativeFillColor { get; set; } = OxyColors.Undefined;
    public OxyColor NegativeFillColorDeep { get; set; } = OxyColors.Undefined;
    public OxyColor StrokeColor { get; set; } = OxyColors.Black;

    /// <summary>While undefined, bars below zero have the same stroke as those above.</summary>
    public OxyColor NegativeStrokeColor { get; set; } = OxyColors.Undefined;

    public double StrokeThickness { get; set; }

    /// <summary>Bars are never wider than this on the screen.</summary>
    public double BarWidth { get; set; } = 5;

    /// <summary>The value at which the colour is deepest.</summary>
    public double MaximumY { get; set; }

    /// <summary>Not drawn; they tell this dive's series from another's.</summary>
    public double[]? Dashes { get; set; }

    /// <summary>Above 0 while the pointer is on the bars.</summary>
    public int GetIntensity { get; private set; }

    public override void Render(IRenderContext rc)
    {
        _rectangles.Clear();
        _rectanglesPointIndexes.Clear();
        if (ActualPoints is not { Count: > 0 } points) return;
        VerifyAxes();

        var width = GetBarWidth(points);
        // Bars narrower than a pixel are drawn in groups, each as its longest bar. A bar is always in the same group, so that
        // nothing flickers while the graph is moved.
        var group = (int)Math.Ceiling(1 / width);
        var zero = YAxis.Transform(0);
        var first = Math.Max(points.NearestTo(XAxis.ClipMinimum) - 1, 0) / group * group;
        for (; first < points.Count && points[first].X <= XAxis.ClipMaximum + width; first += group)
        {
            var index = first;
            for (var i = first + 1; i < Math.Min(first + group, points.Count); i++)
                if (Math.Abs(points[i].Y) > Math.Abs(points[index].Y)) index = i;
            if (!IsValidPoint(points[index])) continue;

            var left = XAxis.Transform(points[first].X) - width / 2;
            var bar = new OxyRect(new ScreenPoint(left, zero), new ScreenPoint(left + width * group, YAxis.Transform(points[index].Y)));
            _rectangles.Add(bar);
            _rectanglesPointIndexes.Add(index);
            var (fill, stroke) = GetBarColors(points[index].Y);
            rc.DrawRectangle(bar, fill, stroke, StrokeThickness, EdgeRenderingMode);
        }
    }

    public override void RenderLegend(IRenderContext rc, OxyRect legendBox)
    {
        var side = legendBox.Height * 0.8;
        var (left, top) = (legendBox.Center.X - side / 2, legendBox.Center.Y - side / 2);
        rc.DrawRectangle(new OxyRect(left, top, side, side), GetSelectableColor(FillColor.GetActualColor(_defaultColor)), StrokeColor, StrokeThickness, EdgeRenderingMode);
    }

    public override TrackerHitResult? GetNearestPoint(ScreenPoint point, bool interpolate)
    {
        var bar = FindRectangleIndex(point);
        if (bar < 0 || !_rectangles[bar].Contains(point)) return null;
        var index = _rectanglesPointIndexes[bar];
        var hit = ActualPoints[index];
        return new()
        {
            Series = this,
            DataPoint = hit,
            Position = point,
            Item = GetItem(index),
            Index = index,
            Text = StringHelper.Format(
                ActualCulture, TrackerFormatString, hit, Title, XAxis.Title ?? DefaultXAxisTitle, XAxis.GetValue(hit.X), YAxis.Title ?? DefaultYAxisTitle, YAxis.GetValue(hit.Y)),
        };
    }

    public void SetOriginalColoursToCurrent() => _originalColours = (FillColor, FillColorDeep, NegativeFillColor, NegativeFillColorDeep);

    public void AddIntensity(int intensity)
    {
        FillColor = Brighter(FillColor);
        FillColorDeep = Brighter(FillColorDeep);
        NegativeFillColor = Brighter(NegativeFillColor);
        NegativeFillColorDeep = Brighter(NegativeFillColorDeep);
        GetIntensity += intensity;

        OxyColor Brighter(OxyColor colour) => OxyColor.FromAColor(colour.A, colour.ChangeIntensity(intensity));
    }

    public void ResetColour()
    {
        (FillColor, FillColorDeep, NegativeFillColor, NegativeFillColorDeep) = _originalColours;
        GetIntensity = 0;
    }

    public (OxyColor Fill, OxyColor Stroke) GetBarColors(double y)
    {
        var depth = Math.Abs(y) / MaximumY;
        return y < 0
            ? (OxyColor.Interpolate(NegativeFillColor, NegativeFillColorDeep, depth), NegativeStrokeColor.IsUndefined() ? StrokeColor : NegativeStrokeColor)
            : (OxyColor.Interpolate(FillColor, FillColorDeep, depth), StrokeColor);
    }

    protected override void SetDefaultValues()
    {
        if (FillColor.IsAutomatic()) _defaultColor = PlotModel.GetDefaultColor();
    }

    protected override void UpdateAxisMaxMin()
    {
        base.UpdateAxisMaxMin();
        YAxis.Include(0);
    }

    /// <summary>As wide as asked for, unless the bars would overlap.</summary>
    private double GetBarWidth(List<DataPoint> points)
    {
        var width = BarWidth / XAxis.Scale;
        for (var i = 1; i < points.Count; i++) width = Math.Min(width, points[i].X - points[i - 1].X);
        return width * XAxis.Scale;
    }

    /// <summary>The bar at the point's x, negative when there is none.</summary>
    private int FindRectangleIndex(ScreenPoint point)
    {
        var (first, last) = (0, _rectangles.Count - 1);
        while (first <= last)
        {
            var middle = (first + last) / 2;
            if (_rectangles[middle].Right < point.X) first = middle + 1;
            else if (_rectangles[middle].Left > point.X) last = middle - 1;
            else return middle;
        }

        return ~first;
    }
}
