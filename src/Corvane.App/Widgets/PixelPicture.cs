using Avalonia;
using Avalonia.Media;
using Avalonia.Platform;
using Avalonia.Rendering.SceneGraph;
using Avalonia.Skia;
using SkiaSharp;

namespace Corvane.App.Widgets;

/// <summary>A picture that is drawn in the window's own pixels. Between them it would be blurred, and its parts would have seams.</summary>
internal abstract class PixelPicture(Rect bounds) : ICustomDrawOperation
{
    public Rect Bounds => bounds;

    public void Render(ImmediateDrawingContext context)
    {
        if (context.TryGetFeature<ISkiaSharpApiLeaseFeature>() is not { } skia) return;
        using var lease = skia.Lease();
        var canvas = lease.SkCanvas;
        var place = canvas.TotalMatrix;
        canvas.Save();
        canvas.SetMatrix(SKMatrix.CreateTranslation(MathF.Round(place.TransX), MathF.Round(place.TransY)));
        Draw(canvas, place.ScaleX);
        canvas.Restore();
    }

    public bool HitTest(Point p) => bounds.Contains(p);

    public bool Equals(ICustomDrawOperation? other) => ReferenceEquals(this, other);

    public abstract void Dispose();

    /// <param name="scale">Pixels per unit of the window.</param>
    protected abstract void Draw(SKCanvas canvas, float scale);
}
