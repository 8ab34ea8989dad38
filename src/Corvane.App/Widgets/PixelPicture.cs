using Avalonia;
using Avalonia.Media;
using Avalonia.Platform;
using Avalonia.Rendering.SceneGraph;
using Avalonia.Skia;
using SkiaSharp;

namespace Corvane.App.Graph;

/// <summary>A picture that is copied to the window pixel for pixel, so that it stays sharp.</summary>
internal abstract class PixelPicture(Rect bounds) : ICustomDrawOperation
{
    public Rect Bounds => bounds;

    public void Render(ImmediateDrawingContext context)
    {
        if (context.TryGetFeature<ISkiaSharpApiLeaseFeature>() is not { } skia) return;
        using var lease = skia.Lease();
        var canvas = lease.SkCanvas;
        var place = canvas.TotalMatrix;
        var pixels = GetPixels(place.ScaleX);
        canvas.Save();
        canvas.SetMatrix(SKMatrix.CreateTranslation(MathF.Round(place.TransX), MathF.Round(place.TransY)));
        canvas.DrawImage(pixels, 0, 0);
        canvas.Restore();
    }

    public bool HitTest(Point p) => bounds.Contains(p);

    public bool Equals(ICustomDrawOperation? other) => ReferenceEquals(this, other);

    public abstract void Dispose();

    /// <param name="scale">Pixels to a unit of the window.</param>
    protected abstract SKImage GetPixels(float scale);
}
