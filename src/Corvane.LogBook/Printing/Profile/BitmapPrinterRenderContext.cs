/*
 * Renders an OxyPlot plot with SkiaSharp into a bitmap that it owns. The constructor draws the
 * frame and then shifts the canvas, so that whatever the plot draws later lands lower. getBytes
 * encodes the result and has to be called before Dispose. The drawing methods share one pen and
 * one brush, which SetPen and SetBrush load anew for each shape, so one thread at a time may draw.
 */
using OxyPlot;
using SkiaSharp;

namespace Corvane.LogBook.Printing;

/// <summary>Draws a plot as a picture for paper, in a black frame and ten pixels lower than the plot asks for.</summary>
internal sealed class BitmapPrinterRenderContext : ClippingRenderContext, IDisposable
{
    private const int FrameWidth = 2;
    private const int Offset = 10;
    private const double PointsPerInch = 72;
    /// <summary>
    /// In degrees. A smaller turn counts as none.
    /// </summary>
    private const double LeastTurn = 0.000001;

    /// <summary>A text gets a little more room than it was measured to take.</summary>
    private const float RoomOfText = 1.1f;

    private readonly int _dpi;
    private readonly SKCanvas _canvas;
    private readonly SKPaint _pen = new() { Style = SKPaintStyle.Stroke, IsAntialias = true };
    private readonly SKPaint _brush = new() { IsAntialias = true };

    /// <param name="dpi">Pixels to an inch, to convert the sizes of fonts from points.</param>
    public BitmapPrinterRenderContext(int width, int height, int dpi)
    {
        (Width, Height, _dpi) = (width, height, dpi);
        Bitmap = new(width, height);
        _canvas = new(Bitmap);
        // The line is centred on the edge of the picture, so of its 2 pixels only the inner one
        // shows. This has to come before the shift, which would move the frame down as well.
        DrawRectangle(new(0, 0, width, height), OxyColors.Undefined, OxyColors.Black, FrameWidth, EdgeRenderingMode.Automatic);
        // Applies to all that follows, clipping included. In a picture 400 high, what the plot
        // puts at 395 lands at 405 and is not seen.
        _canvas.Translate(0, Offset);
    }

    public int Width { get; }

    public int Height { get; }

    public SKBitmap Bitmap { get; }

    public override void DrawRectangle(OxyRect rect, OxyColor fill, OxyColor stroke, double thickness, EdgeRenderingMode edgeRenderingMode)
    {
        // Whole pixels, cut off and not rounded: a left of 10.7 with a width of 20.9 becomes 10
        // and 20, so the right edge is at 30.
        var area = SKRectI.Create((int)rect.Left, (int)rect.Top, (int)rect.Width, (int)rect.Height);
        if (SetBrush(fill)) _canvas.DrawRect(area, _brush);
        if (SetPen(stroke, thickness)) _canvas.DrawRect(area, _pen);
    }

    public override void DrawLine(
        IList<ScreenPoint> points, OxyColor stroke, double thickness, EdgeRenderingMode edgeRenderingMode, double[] dashArray, LineJoin lineJoin)
    {
        if (!SetPen(stroke, thickness)) return;
        // Each pair of neighbours is a solid line of its own; dashes and joins are not applied. A
        // single point draws nothing.
        for (var i = 1; i < points.Count; i++) _canvas.DrawLine(ToPoint(points[i - 1]), ToPoint(points[i]), _pen);
    }

    public override void DrawPolygon(
        IList<ScreenPoint> points, OxyColor fill, OxyColor stroke, double thickness, EdgeRenderingMode edgeRenderingMode, double[] dashArray, LineJoin lineJoin)
    {
        using var path = new SKPath();
        path.AddPoly([.. points.Select(ToPoint)], close: true);
        // The outline comes first, so an opaque fill covers its inner half: of a thickness of 2, 1
        // stays visible outside.
        if (SetPen(stroke, thickness)) _canvas.DrawPath(path, _pen);
        if (SetBrush(fill)) _canvas.DrawPath(path, _brush);
    }

    public override void DrawText(
        ScreenPoint p, string text, OxyColor fill, string fontFamily, double fontSize, double fontWeight, double rotate, HorizontalAlignment halign,
        VerticalAlignment valign, OxySize? maxSize)
    {
        if (string.IsNullOrEmpty(text) || !SetBrush(fill)) return;
        using var font = CreateFont(fontFamily, fontSize);
        var size = MeasureMultilineString(text, font);
        _canvas.Save();
        // From here on the origin is the anchor of the text, so that the turn goes around it and
        // the alignment is a mere distance from zero. Restore undoes both, and the clip.
        _canvas.Translate(ToPoint(p));
        if (Math.Abs(rotate) > LeastTurn) _canvas.RotateDegrees((float)rotate);
        var left = halign switch { HorizontalAlignment.Right => -size.Width, HorizontalAlignment.Center => -size.Width / 2, _ => 0 };
        var top = valign switch { VerticalAlignment.Bottom => -size.Height, VerticalAlignment.Middle => -size.Height / 2, _ => 0 };
        _canvas.ClipRect(SKRect.Create((float)left, (float)top, (float)size.Width * RoomOfText, (float)size.Height));
        // Skia places a text by its baseline, and its ascent is negative. With a height of 24, an
        // ascent of -18 and middle alignment, top is -12 and the baseline 6.
        _canvas.DrawText(text, (float)left, (float)top - font.Metrics.Ascent, font, _brush);
        _canvas.Restore();
    }

    public override OxySize MeasureText(string text, string fontFamily, double fontSize, double fontWeight)
    {
        if (string.IsNullOrEmpty(text)) return OxySize.Empty;
        using var font = CreateFont(fontFamily, fontSize);
        return MeasureMultilineString(text, font);
    }

    /// <summary>
    /// MeasureText and DrawText both rely on this, so that the plot is laid out with the sizes that
    /// are drawn. The height is that of one line.
    /// </summary>
    public static OxySize MeasureMultilineString(string text, SKFont font) => new(font.MeasureText(text), font.Spacing + font.Metrics.Leading);

    /// <summary>The picture as PNG.</summary>
    public byte[] getBytes()
    {
        using var png = Bitmap.Encode(SKEncodedImageFormat.Png, quality: 100);
        return png.ToArray();
    }

    public void Dispose()
    {
        // The canvas goes before the bitmap that it draws into. Whoever took Bitmap can't use it
        // afterwards.
        _canvas.Dispose();
        Bitmap.Dispose();
        _pen.Dispose();
        _brush.Dispose();
    }

    protected override void SetClip(OxyRect clippingRectangle)
    {
        // A clip on a canvas can only shrink, so the state is saved first and ResetClip brings the
        // wider one back. The two must stay a pair.
        _canvas.Save();
        _canvas.ClipRect(new((float)clippingRectangle.Left, (float)clippingRectangle.Top, (float)clippingRectangle.Right, (float)clippingRectangle.Bottom));
    }

    protected override void ResetClip() => _canvas.Restore();

    private static SKPoint ToPoint(ScreenPoint point) => new((float)point.X, (float)point.Y);

    /// <summary>
    /// At 300 dpi, 12 points become 50 pixels. The weight of the font is not considered. The caller
    /// disposes the font.
    /// </summary>
    private SKFont CreateFont(string? fontFamily, double fontSize) => new(SKTypeface.FromFamilyName(fontFamily ?? PdfConstants.DEFAULT_FONT_NAME), (float)(fontSize * _dpi / PointsPerInch));

    private bool SetPen(OxyColor colour, double thickness)
    {
        (_pen.Color, _pen.StrokeWidth) = (new(colour.R, colour.G, colour.B, colour.A), (float)thickness);
        // Skia draws a width of zero as a hairline, so the thickness has to be checked here to get
        // no line at all.
        return colour.IsVisible() && thickness > 0;
    }

    private bool SetBrush(OxyColor colour)
    {
        _brush.Color = new(colour.R, colour.G, colour.B, colour.A);
        return colour.IsVisible();
    }
}
