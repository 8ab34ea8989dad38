using OxyPlot;
using SkiaSharp;

namespace Corvane.LogBook.Graph;

/// <summary>A plot as it was drawn once, to be painted by any thread and at any scale.</summary>
public sealed class StrokeRenderInstructionPackage(SKPicture picture, OxyRect area) : IDisposable
{
    private const int RowsOfBand = 128;

    /// <summary>Smooth curves are slow to paint, so the picture is divided into bands for all processors.</summary>
    /// <param name="scale">Pixels to a unit of the plot.</param>
    public SKImage Paint(double scale)
    {
        var (width, height) = ((int)Math.Ceiling(area.Width * scale), (int)Math.Ceiling(area.Height * scale));
        using var bitmap = new SKBitmap(new SKImageInfo(width, height));
        Parallel.For(0, (height + RowsOfBand - 1) / RowsOfBand, band =>
        {
            var top = band * RowsOfBand;
            var rows = new SKImageInfo(width, Math.Min(RowsOfBand, height - top));
            using var surface = SKSurface.Create(rows, bitmap.GetAddress(0, top), bitmap.RowBytes);
            surface.Canvas.Clear();
            surface.Canvas.Translate(0, -top);
            surface.Canvas.Scale((float)scale);
            surface.Canvas.DrawPicture(picture);
        });
        bitmap.SetImmutable();
        return SKImage.FromBitmap(bitmap);
    }

    /// <summary>Paints at the scale of the canvas, which may be a printed page.</summary>
    public void Paint(SKCanvas canvas) => canvas.DrawPicture(picture);

    public void Dispose() => picture.Dispose();
}
