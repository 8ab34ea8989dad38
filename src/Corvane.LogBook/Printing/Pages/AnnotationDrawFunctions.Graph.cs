/*
 * Gets the profile as a PDF made at the field's size and lays it there; errors reach the caller.
 */
using PdfSharp.Drawing;

namespace Corvane.LogBook.Printing;

internal static partial class AnnotationDrawFunctions
{
    public static void DrawGraphForField(XGraphics graphics, FormField field, PrintableDiveLogPlotModel graph)
    {
        using var drawing = XPdfForm.FromStream(new MemoryStream(graph.Draw(field.Rect.Size)));
        graphics.DrawImage(drawing, field.Rect);
    }
}
