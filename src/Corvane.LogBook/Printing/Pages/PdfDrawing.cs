using PdfSharp.Drawing;
using SkiaSharp;

namespace Corvane.LogBook.Printing;

/// <summary>Draws what the PDF library can't. The result is a PDF of its own, which is then laid on the library's pages.</summary>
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
                // The PDF library would compress a plain page anew, which takes longest of all. It takes over a layer as it is.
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
