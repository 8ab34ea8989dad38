/*
 * Stands in for a real drawing surface where a plot needs only the sizes of its texts. It keeps a
 * PDFsharp measure context, which has no page behind it, and MeasureText gives the sizes that both
 * the plot and DrawText use. Sizes of fonts stay in points, the unit of the context, so no
 * resolution is needed. Drawing calls are passed on to the context, while clipping does nothing.
 */
using OxyPlot;
using PdfSharp.Drawing;

namespace Corvane.LogBook.Printing;

/// <summary>Measures a plot with the fonts of the PDF library. Nothing that it draws is ever seen.</summary>
internal sealed class RasterPrinterRenderContext : ClippingRenderContext, IDisposable
{
    private const int FrameWidth = 2;
    private const int Offset = 10;

    private readonly XGraphics _graphics;

    public RasterPrinterRenderContext(int width, int height)
    {
        // Comes before the first font is made, since PDFsharp finds the fonts of CreateFont
        // through its resolver.
        FontPickerData.InitFontResolver();
        (Width, Height) = (width, height);
        _graphics = XGraphics.CreateMeasureContext(new(width, height), XGraphicsUnit.Point, XPageDirection.Downwards);
        DrawRectangle(new(0, 0, width, height), OxyColors.Undefined, OxyColors.Black, FrameWidth, EdgeRenderingMode.Automatic);
        // After the frame, so that only what the plot draws is shifted.
        _graphics.TranslateTransform(0, Offset);
    }

    public int Width { get; }

    public int Height { get; }

    /// <summary>
    /// The fill is left out, and the position and size lose their fractions: 10.7 becomes 10.
    /// </summary>
    public override void DrawRectangle(OxyRect rect, OxyColor fill, OxyColor stroke, double thickness, EdgeRenderingMode edgeRenderingMode)
        => _graphics.DrawRectangle(new XPen(ToColour(stroke), thickness), (int)rect.Left, (int)rect.Top, (int)rect.Width, (int)rect.Height);

    public override void DrawLine(
        IList<ScreenPoint> points, OxyColor stroke, double thickness, EdgeRenderingMode edgeRenderingMode, double[] dashArray, LineJoin lineJoin)
    {
        var pen = new XPen(ToColour(stroke), thickness);
        // Starts at the second point, so fewer than two points draw nothing.
        for (var i = 1; i < points.Count; i++) _graphics.DrawLine(pen, ToPoint(points[i - 1]), ToPoint(points[i]));
    }

    /// <summary>
    /// Fill and thickness are not used; the pen has its default width.
    /// </summary>
    public override void DrawPolygon(
        IList<ScreenPoint> points, OxyColor fill, OxyColor stroke, double thickness, EdgeRenderingMode edgeRenderingMode, double[] dashArray, LineJoin lineJoin)
        => _graphics.DrawPolygon(new XPen(ToColour(stroke)), [.. points.Select(ToPoint)]);

    public override void DrawText(
        ScreenPoint p, string text, OxyColor fill, string? fontFamily, double fontSize, double fontWeight, double rotate, HorizontalAlignment halign,
        VerticalAlignment valign, OxySize? maxSize)
    {
        LogManager.Trace(
            $"Font: fontFamily[{fontFamily}] fontSize[{fontSize}] fontWeight[{fontWeight}] rotate[{rotate}] halign[{halign}] valign[{valign}] maxSize[{maxSize}]",
            LogManager.LOGLEVEL.DEBUG);
        // The same measure that the plot gets, so that alignment agrees with its layout: a text 40
        // wide that is aligned right starts 40 before the point. The rotation is only traced, not
        // applied.
        var size = MeasureText(text, fontFamily, fontSize, fontWeight);
        var left = halign switch { HorizontalAlignment.Right => -size.Width, HorizontalAlignment.Center => -size.Width / 2, _ => 0 };
        var top = valign switch { VerticalAlignment.Bottom => -size.Height, VerticalAlignment.Middle => -size.Height / 2, _ => 0 };
        _graphics.DrawString(text, CreateFont(fontFamily, fontSize), new XSolidBrush(ToColour(fill)), p.X + left, p.Y + top);
    }

    public override OxySize MeasureText(string text, string? fontFamily, double fontSize, double fontWeight)
    {
        // The weight has no influence on the size, as CreateFont takes just family and size.
        var size = PdfStringMeasurer.MeasurePdfStringWithNewLines(_graphics, text, CreateFont(fontFamily, fontSize), double.PositiveInfinity);
        return new(size.Width, size.Height);
    }

    /// <summary>There is no picture.</summary>
    public byte[] getBytes() => [];

    public void Dispose() => _graphics.Dispose();

    /// <summary>
    /// The base class demands both overrides. They are a pair: if this one came to save a state,
    /// ResetClip would have to restore it.
    /// </summary>
    protected override void SetClip(OxyRect clippingRectangle)
    {
    }

    protected override void ResetClip()
    {
    }

    /// <summary>
    /// Without a family the default font is taken, as when the plot is drawn as a bitmap.
    /// </summary>
    private static XFont CreateFont(string? fontFamily, double fontSize) => new(fontFamily ?? PdfConstants.DEFAULT_FONT_NAME, fontSize);

    private static XPoint ToPoint(ScreenPoint point) => new((float)point.X, (float)point.Y);

    /// <summary>
    /// Alpha goes first, so a transparent colour stays transparent.
    /// </summary>
    private static XColor ToColour(OxyColor colour) => XColor.FromArgb(colour.A, colour.R, colour.G, colour.B);
}
