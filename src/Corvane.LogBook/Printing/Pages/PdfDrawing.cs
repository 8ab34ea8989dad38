using SkiaSharp;

namespace Corvane.LogBook.Printing;

/// <summary>What the PDF library can't draw itself: lines, letters and pictures of any kind, as a PDF to be laid on the page.</summary>
internal static class PdfDrawing
{
    public static byte[] Draw(double width, double height, Action<SKCanvas> draw)
    {
        using var file = new MemoryStream();
        using (var document = SKDocument.CreatePdf(file))
        {
            var page = document.BeginPage((float)width, (float)height);
            // As a layer the drawing is an object of its own, which the PDF library takes over as it is. It would pack the page anew, and that takes longest of all.
            page.SaveLayer();
            draw(page);
            page.Restore();
            document.Close();
        }

        return file.ToArray();
    }
}
