using Avalonia;
using Avalonia.Media;
using Avalonia.Platform;
using Avalonia.Rendering.SceneGraph;
using Avalonia.Skia;
using Corvane.LogBook.Graph;
using SkiaSharp;

namespace Corvane.App.Graph;

/// <summary>The recorded plot in the window. It is painted once; whatever moves over it only has the pixels copied again.</summary>
internal sealed class PlotPicture(Rect bounds, StrokeRenderInstructionPackage package) : ICustomDrawOperation
{
    private SKImage? _pixels;
    private float _scale;

    public Rect Bounds => bounds;

    public void Render(ImmediateDrawingContext context)
    {
        if (context.TryGetFeature<ISkiaSharpApiLeaseFeature>() is not { } skia) return;
        using var lease = skia.Lease();
        var canvas = lease.SkCanvas;
        var place = canvas.TotalMatrix;
        if (_pixels is null || _scale != place.ScaleX)
        {
            _pixels?.Dispose();
            (_pixels, _scale) = (package.Paint(place.ScaleX), place.ScaleX);
        }

        canvas.Save();
        canvas.SetMatrix(SKMatrix.CreateTranslation(MathF.Round(place.TransX), MathF.Round(place.TransY)));
        canvas.DrawImage(_pixels, 0, 0);
        canvas.Restore();
    }

    public bool HitTest(Point p) => bounds.Contains(p);

    public bool Equals(ICustomDrawOperation? other) => ReferenceEquals(this, other);

    public void Dispose()
    {
        _pixels?.Dispose();
        package.Dispose();
    }
}
