using SkiaSharp;

namespace Corvane.LogBook.Graph;

/// <summary>A plot as it was drawn once, to be painted by any thread and at any scale.</summary>
public sealed class StrokeRenderInstructionPackage(SKPicture picture) : IDisposable
{
    public void Paint(SKCanvas canvas) => canvas.DrawPicture(picture);

    /// <param name="scale">Pixels to a unit of the plot.</param>
    public SKImage ToImage(double scale)
    {
        var size = picture.CullRect.Size;
        using var surface = SKSurface.Create(new SKImageInfo((int)Math.Ceiling(size.Width * scale), (int)Math.Ceiling(size.Height * scale)));
        surface.Canvas.Scale((float)scale);
        Paint(surface.Canvas);
        return surface.Snapshot();
    }

    public void Dispose() => picture.Dispose();
}
