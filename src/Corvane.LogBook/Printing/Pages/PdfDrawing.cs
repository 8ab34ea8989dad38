using PdfSharp.Drawing;
using SkiaSharp;

namespace Corvane.LogBook.Printing;

/// <summary>What the PDF library can't draw itself: lines, letters and pictures of any kind, as a PDF to be laid on pages.</summary>
internal static class PdfDrawing
{
    public static byte[] Draw(IEnumerable<(XSize Size, Action<SKCanvas> Draw)> pages)
    {
        using var file = new MemoryStream();
        using (var document = SKDocument.CreatePdf(file))
        {
            foreach (var (size, draw) in pages)
            {
                var page = document.BeginPage((float)size.Width, (float)size.Height);
                // As a layer the drawing is an object of its own, which the PDF library takes over as it is. It would pack the page anew, and that takes longest of all.
                page.SaveLayer();
                draw(page);
                page.Restore();
                document.EndPage();
            }

            document.Close();
        }

        return file.ToArray();
    }
}
