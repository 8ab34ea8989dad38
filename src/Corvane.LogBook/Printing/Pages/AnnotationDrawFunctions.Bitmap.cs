/*
 * Renders the plot at 300 dots per inch into an image in memory and stretches that over the
 * field's rectangle. An exception on the way ends in a debug log line, so the caller does not
 * learn that the graph is absent.
 */
using OxyPlot;
using PdfSharp.Drawing;

namespace Corvane.LogBook.Printing;

// Draws the profile as a framed bitmap instead of lines.
internal static partial class AnnotationDrawFunctions
{
    private const int BITMAP_DPI = 300;
    private const int PDF_POINTS_PER_INCH = 72;

    public static void DrawBitmapGraph(XGraphics graphics, FormField field, PrintableDiveLogPlotModel graph)
    {
        try
        {
            var (width, height) = GetFieldPixelSizeBMPDPI(field);
            using var context = new BitmapPrinterRenderContext(width, height, BITMAP_DPI);
            // A field without a font string keeps the model's own size; a size of 0 becomes 30.
            if (FontFromPdfFont(field.Font) is { } font) graph.PlotModel.DefaultFontSize = font.Size;
            IPlotModel plot = graph.PlotModel;
            plot.Update(updateData: true);
            plot.Render(context, new(0, 0, width, height));
            using var picture = ConvertPNGBytestoXImage(context.getBytes());
            graphics.DrawImage(picture, field.Rect);
        }
        catch (Exception ex)
        {
            LogManager.Trace($"Failed to draw graph with error {ex.Message}", LogManager.LOGLEVEL.DEBUG);
        }
    }

    /// <summary>
    /// Points become pixels, cut to whole numbers: 144 by 50 points give 600 by 208.
    /// </summary>
    public static (int Width, int Height) GetFieldPixelSizeBMPDPI(FormField field)
        => ((int)(field.Rect.Width * BITMAP_DPI / PDF_POINTS_PER_INCH), (int)(field.Rect.Height * BITMAP_DPI / PDF_POINTS_PER_INCH));

    private static XImage ConvertPNGBytestoXImage(byte[] png) => XImage.FromStream(new MemoryStream(png));
}
