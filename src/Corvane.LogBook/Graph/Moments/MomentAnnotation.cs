using OxyPlot;
using OxyPlot.Annotations;
using OxyPlot.Series;

namespace Corvane.LogBook.Graph;

/// <summary>A quiet vertical line at a moment of a dive. Its text keeps clear of the curve it belongs to and of its neighbours.</summary>
internal sealed class MomentAnnotation : LineAnnotation
{
    private const byte LineAlpha = 0x58;
    private const byte FaintLineAlpha = LineAlpha / 2;
    private const byte FaintTextAlpha = 0xB0;
    private const byte GroundAlpha = 0xA0;
    private const double Clearance = 4;
    private const double Gap = 8;

    private OxyRect _label;

    public bool IsHovered { get; set; }

    public override void Render(IRenderContext rc)
    {
        var (area, x) = (PlotModel.PlotArea, XAxis!.Transform(X));
        // The markers between dives in a row have no dive number and stay as they are.
        var isFaint = !IsHovered && ToolTip is not "" && LineStrength.HasSeveralDives(PlotModel);
        var (lineAlpha, textAlpha) = isFaint ? (FaintLineAlpha, FaintTextAlpha) : (LineAlpha, ActualTextColor.A);
        rc.DrawLine([new(x, area.Top), new(x, area.Bottom)], OxyColor.FromAColor(lineAlpha, Color), StrokeThickness, EdgeRenderingMode, null, LineJoin);

        var size = rc.MeasureText(Text!, ActualFont, ActualFontSize, ActualFontWeight);
        _label = default;
        if (size.Width + 2 * Clearance > area.Height) return;
        var (right, left) = (x + Clearance, x - Clearance - size.Height);
        var side = IsCrossed(right, right + size.Height) && !IsCrossed(left, left + size.Height) ? left : right;
        _label = Place(area, new OxyRect(side, area.Top + TextMargin, size.Height, size.Width));
        rc.DrawRectangle(_label.Inflate(2, 2), OxyColor.FromAColor(GroundAlpha, PlotModel.Background), OxyColors.Undefined, 0, EdgeRenderingMode);
        rc.DrawText(
            new(_label.Left, _label.Top), Text!, OxyColor.FromAColor(textAlpha, ActualTextColor), ActualFont, ActualFontSize, ActualFontWeight, -90, HorizontalAlignment.Right, VerticalAlignment.Top);
    }

    /// <summary>Whether another moment's line stands there.</summary>
    private bool IsCrossed(double left, double right)
    {
        foreach (var annotation in PlotModel.Annotations)
            if (annotation is MomentAnnotation other && XAxis!.Transform(other.X) is var x && x > left && x < right) return true;
        return false;
    }

    /// <summary>The first free place from the usual one downwards, else from the top.</summary>
    private OxyRect Place(OxyRect area, OxyRect usual)
    {
        var curve = CurveBeside(usual);
        for (var top = usual.Top; top + usual.Height <= area.Bottom; top += Clearance)
            if (IsFree(top)) return At(top);
        for (var top = area.Top + Clearance; top < usual.Top && top + usual.Height <= area.Bottom; top += Clearance)
            if (IsFree(top)) return At(top);
        return At(area.Top + Clearance);

        OxyRect At(double top) => new(usual.Left, top, usual.Width, usual.Height);

        bool IsFree(double top)
        {
            if (top < curve.Bottom && top + usual.Height > curve.Top) return false;
            foreach (var annotation in PlotModel.Annotations)
            {
                if (annotation == this) return true;
                if (annotation is MomentAnnotation { _label: var label } && label.Left < usual.Right && label.Right > usual.Left && top < label.Bottom + Gap && top + usual.Height + Gap > label.Top) return false;
            }

            return true;
        }
    }

    /// <summary>From where to where the curve passes the text.</summary>
    private (double Top, double Bottom) CurveBeside(OxyRect label)
    {
        if (FindCurve() is not { Points.Count: > 0 } curve) return (0, 0);
        var (first, last) = (curve.Points.NearestTo(XAxis!.InverseTransform(label.Left - Clearance)), curve.Points.NearestTo(XAxis.InverseTransform(label.Right)));
        var (top, bottom) = (double.MaxValue, double.MinValue);
        for (var i = first; i <= last; i++)
        {
            var y = curve.Transform(curve.Points[i]).Y;
            (top, bottom) = (Math.Min(top, y), Math.Max(bottom, y));
        }

        return (top - Clearance, bottom + Clearance);
    }

    /// <summary>The dive's line of the same colour, such as a tank's, else its profile.</summary>
    private LineSeries? FindCurve()
    {
        LineSeries? profile = null;
        foreach (var series in PlotModel.Series)
        {
            if (series is not LineSeries { IsVisible: true } line || line.ToolTip != ToolTip) continue;
            if (OxyColor.FromAColor(Color.A, line.Color) == Color) return line;
            if (line is DepthLineSeries) profile = line;
        }

        return profile;
    }
}
