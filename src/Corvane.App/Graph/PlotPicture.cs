using Avalonia;
using Corvane.LogBook.Graph;
using SkiaSharp;

namespace Corvane.App.Graph;

/// <summary>The recorded plot in the window. It is painted once; whatever moves over it only has the pixels copied again.</summary>
internal sealed class PlotPicture(Rect bounds, StrokeRenderInstructionPackage package) : PixelPicture(bounds)
{
    private SKImage? _pixels;
    private float _scale;

    public override void Dispose()
    {
        _pixels?.Dispose();
        package.Dispose();
    }

    protected override SKImage GetPixels(float scale)
    {
        if (_pixels is not null && _scale == scale) return _pixels;
        _pixels?.Dispose();
        (_pixels, _scale) = (package.Paint(scale), scale);
        return _pixels;
    }
}
