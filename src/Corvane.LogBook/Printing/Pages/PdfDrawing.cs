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
            draw(document.BeginPage((float)width, (float)height));
            document.Close();
        }

        return file.ToArray();
    }
}
