using System.Runtime.InteropServices;
using OxyPlot;
using SkiaSharp;

namespace Corvane.LogBook.Graph;

/// <summary>Records what a plot draws, for the screen, the cards and the printed pages alike.</summary>
public sealed class StrokeRenderInstructionFactory : ClippingRenderContext, IDisposable
{
    private const double BoldFrom = 700;

    // A series asks for a number of dashes, which share this length.
    private const float LengthOfDashes = 48;
    private const float GapBetweenDashes = 4;

    private const double AlphaAtTop = 0.15;
    private const int BandsOfFade = 60;

    private const int FewestPointsOfDenseLine = 200;
    private const double PointsToPixelOfDenseLine = 0.6;
    private const float HeightOfRaggedLine = 6;

    private readonly SKCanvas _canvas;
    private readonly bool _isForPaper;
    private readonly SKPaint _stroke = new() { Style = SKPaintStyle.Stroke };
    private readonly SKPaint _fill = new();
    private readonly SKPath _path = new();
    private readonly List<SKPoint> _points = [];
    private readonly List<SKPoint> _lower = [];

    private StrokeRenderInstructionFactory(SKCanvas canvas, bool isForPaper) => (_canvas, _isForPaper) = (canvas, isForPaper);

    /// <summary>Lays the plot out at this size and draws it. Fails when a part of it cannot be drawn.</summary>
    /// <param name="isForPaper">
    /// Draws texts as outlines, since every printed graph would otherwise carry the whole font, and areas in one tone.
    /// </param>
    public static StrokeRenderInstructionPackage GenerateInstructionPackage(PlotModel plotModel, double width, double height, bool isForPaper = false)
    {
        using var recorder = new SKPictureRecorder();
        var area = new OxyRect(0, 0, width, height);
        using var factory = new StrokeRenderInstructionFactory(recorder.BeginRecording(ToRect(area), useRTree: true), isForPaper);
        factory.DrawRectangle(area, plotModel.Background, OxyColors.Undefined, 0, EdgeRenderingMode.PreferSpeed);
        IPlotModel plot = plotModel;
        var isNew = plotModel.Width == 0;
        plot.Update(updateData: isNew);
        plot.Render(factory, area);
        // The plot would show the text of the fault in place of itself.
        if (plotModel.GetLastPlotException() is { } fault) throw new InvalidOperationException("The graph cannot be drawn.", fault);
        return new(recorder.EndRecording(), area);
    }

    public void Dispose()
    {
        _stroke.Dispose();
        _fill.Dispose();
        _path.Dispose();
    }

    public override void DrawLine(
        IList<ScreenPoint> points, OxyColor stroke, double thickness, EdgeRenderingMode edgeRenderingMode, double[]? dashArray, LineJoin lineJoin)
    {
        if (points.Count < 2 || !SetStroke(stroke, thickness, lineJoin)) return;
        if (dashArray is not [> 0] && IsDense(points))
        {
            var isRagged = SetOutline(points, (float)thickness);
            SetFill(stroke, isSmooth: !isRagged);
            _canvas.DrawPath(_path, _fill);
            return;
        }

        _stroke.IsAntialias = !IsUpright(points[0], points[1]) || points.Count > 2;
        using var dashes = dashArray is [> 0 and var number] ? SKPathEffect.CreateDash([LengthOfDashes / (float)number, GapBetweenDashes], 0) : null;
        _stroke.PathEffect = dashes;
        SetPath(points, close: false);
        _canvas.DrawPath(_path, _stroke);
        _stroke.PathEffect = null;
    }

    public override void DrawLineSegments(
        IList<ScreenPoint> points, OxyColor stroke, double thickness, EdgeRenderingMode edgeRenderingMode, double[]? dashArray, LineJoin lineJoin)
    {
        if (!SetStroke(stroke, thickness, lineJoin)) return;
        for (var i = 1; i < points.Count; i += 2)
        {
            _stroke.IsAntialias = !IsUpright(points[i - 1], points[i]);
            _canvas.DrawLine(ToPoint(points[i - 1]), ToPoint(points[i]), _stroke);
        }
    }

    public override void DrawPolygon(
        IList<ScreenPoint> points, OxyColor fill, OxyColor stroke, double thickness, EdgeRenderingMode edgeRenderingMode, double[]? dashArray, LineJoin lineJoin)
    {
        SetPath(points, close: true);
        if (SetFill(fill, isSmooth: false)) _canvas.DrawPath(_path, _fill);
        _stroke.IsAntialias = true;
        if (SetStroke(stroke, thickness, lineJoin)) _canvas.DrawPath(_path, _stroke);
    }

    /// <summary>Fills an area that grows denser from <paramref name="top"/> to <paramref name="bottom"/>.</summary>
    public void DrawFadingPolygon(IList<ScreenPoint> points, OxyColor fill, double top, double bottom)
    {
        SetPath(points, close: true);
        if (_isForPaper)
        {
            if (SetFill(fill, isSmooth: true)) _canvas.DrawPath(_path, _fill);
            return;
        }

        _canvas.Save();
        _canvas.ClipPath(_path);
        // So many bands that no edge is seen between them; a true gradient takes several times as long.
        var height = (bottom - top) / BandsOfFade;
        for (var band = 0; band < BandsOfFade; band++)
        {
            var alpha = fill.A * double.Lerp(AlphaAtTop, 1, (double)band / BandsOfFade);
            DrawRectangle(new(0, top + band * height, points[^1].X, height), OxyColor.FromAColor((byte)alpha, fill), OxyColors.Undefined, 0, EdgeRenderingMode.PreferSpeed);
        }

        _canvas.Restore();
    }

    public override void DrawRectangle(OxyRect rect, OxyColor fill, OxyColor stroke, double thickness, EdgeRenderingMode edgeRenderingMode)
    {
        if (SetFill(fill, isSmooth: false)) _canvas.DrawRect(ToRect(rect), _fill);
        _stroke.IsAntialias = false;
        if (SetStroke(stroke, thickness, LineJoin.Miter)) _canvas.DrawRect(ToRect(rect), _stroke);
    }

    /// <summary>The text may hold colour tags.</summary>
    public override void DrawText(
        ScreenPoint p, string? text, OxyColor fill, string? fontFamily, double fontSize, double fontWeight, double rotate, HorizontalAlignment halign,
        VerticalAlignment valign, OxySize? maxSize)
    {
        if (string.IsNullOrEmpty(text) || !fill.IsVisible()) return;
        var stretches = InterText.Set(text, fontSize, fontWeight >= BoldFrom);
        var metrics = InterText.Metrics(fontSize);
        var width = stretches.Sum(stretch => stretch.Width);
        var x = halign switch { HorizontalAlignment.Left => 0, HorizontalAlignment.Center => -width / 2, _ => -width };
        var baseline = valign switch
        {
            VerticalAlignment.Top => -metrics.Ascent,
            VerticalAlignment.Middle => -(metrics.Ascent + metrics.Descent) / 2,
            _ => -metrics.Descent,
        };
        _canvas.Save();
        _canvas.Translate(ToPoint(p));
        _canvas.RotateDegrees((float)rotate);
        foreach (var stretch in stretches)
        {
            SetFill(stretch.Colour is { } colour ? OxyColor.Parse(colour) : fill, isSmooth: true);
            DrawStretch(stretch, x, baseline);
            x += stretch.Width;
        }

        _canvas.Restore();
    }

    public override OxySize MeasureText(string? text, string? fontFamily, double fontSize, double fontWeight)
    {
        if (string.IsNullOrEmpty(text)) return OxySize.Empty;
        var metrics = InterText.Metrics(fontSize);
        return new(InterText.Set(text, fontSize, fontWeight >= BoldFrom).Sum(stretch => stretch.Width), metrics.Descent - metrics.Ascent);
    }

    protected override void SetClip(OxyRect clippingRectangle)
    {
        _canvas.Save();
        _canvas.ClipRect(ToRect(clippingRectangle));
    }

    protected override void ResetClip() => _canvas.Restore();

    private void DrawStretch(InterText stretch, float x, float baseline)
    {
        if (!_isForPaper)
        {
            _canvas.DrawText(stretch.Text, x, baseline, stretch.Font, _fill);
            return;
        }

        using var outline = stretch.Font.GetTextPath(stretch.Text, new SKPoint(x, baseline));
        _canvas.DrawPath(outline, _fill);
    }

    private static SKPoint ToPoint(ScreenPoint point) => new((float)point.X, (float)point.Y);

    private static SKRect ToRect(OxyRect area) => new((float)area.Left, (float)area.Top, (float)area.Right, (float)area.Bottom);

    private static SKColor ToColour(OxyColor colour) => new(colour.R, colour.G, colour.B, colour.A);

    /// <summary>Upright and level lines are sharper without smoothing.</summary>
    private static bool IsUpright(ScreenPoint from, ScreenPoint to) => from.X == to.X || from.Y == to.Y;

    private static bool IsDense(IList<ScreenPoint> points)
        => points.Count > FewestPointsOfDenseLine && points[^1].X - points[0].X is > 0 and var width && points.Count > PointsToPixelOfDenseLine * width;

    private void SetPath(IList<ScreenPoint> points, bool close)
    {
        _points.Clear();
        foreach (var point in points) _points.Add(ToPoint(point));
        _path.Rewind();
        _path.AddPoly(CollectionsMarshal.AsSpan(_points), close);
    }

    /// <summary>
    /// The outline of a line, pixel by pixel: from just above its highest to just below its lowest point there. Where a
    /// long dive turns at every pixel, filling that is much quicker than drawing every turn, and looks the same.
    /// </summary>
    /// <returns>Whether its edges are so ragged that nobody sees whether they are smooth.</returns>
    private bool SetOutline(IList<ScreenPoint> points, float thickness)
    {
        _points.Clear();
        _lower.Clear();
        var last = ToPoint(points[0]);
        var raggedColumns = 0;
        var (column, entry, top, bottom) = (MathF.Floor(last.X), last.Y, last.Y, last.Y);
        for (var i = 1; i < points.Count; i++)
        {
            var point = ToPoint(points[i]);
            while (point.X >= column + 1)
            {
                var exit = last.Y + (point.Y - last.Y) * (column + 1 - last.X) / (point.X - last.X);
                AddColumn(exit);
                column++;
                entry = top = bottom = exit;
            }

            (last, top, bottom) = (point, Math.Min(top, point.Y), Math.Max(bottom, point.Y));
        }

        AddColumn(last.Y);
        _lower.Reverse();
        _points.AddRange(_lower);
        _path.Rewind();
        _path.AddPoly(CollectionsMarshal.AsSpan(_points), close: true);
        return raggedColumns > _lower.Count / 2;

        void AddColumn(float exit)
        {
            (top, bottom) = (Math.Min(top, exit), Math.Max(bottom, exit));
            var way = bottom - top;
            // The steeper a straight line is, the more of the column its thickness fills. Where the line turns within the
            // column, its thickness adds little above and below the turning points.
            var isStraight = way == Math.Abs(exit - entry);
            var height = isStraight ? thickness * MathF.Sqrt(1 + way * way) : Math.Max(thickness, way + thickness / 2);
            var margin = (height - way) / 2;
            if (!isStraight && way > HeightOfRaggedLine) raggedColumns++;
            _points.Add(new(column + 0.5f, top - margin));
            _lower.Add(new(column + 0.5f, bottom + margin));
        }
    }

    private bool SetFill(OxyColor colour, bool isSmooth)
    {
        (_fill.Color, _fill.IsAntialias) = (ToColour(colour), isSmooth);
        return colour.IsVisible();
    }

    private bool SetStroke(OxyColor colour, double thickness, LineJoin lineJoin)
    {
        (_stroke.Color, _stroke.StrokeWidth) = (ToColour(colour), (float)thickness);
        _stroke.StrokeJoin = lineJoin switch { LineJoin.Miter => SKStrokeJoin.Miter, LineJoin.Bevel => SKStrokeJoin.Bevel, _ => SKStrokeJoin.Round };
        return colour.IsVisible() && thickness > 0;
    }
}
