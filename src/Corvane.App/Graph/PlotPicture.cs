using Avalonia;
using Corvane.App.Widgets;
using Corvane.LogBook.Graph;
using SkiaSharp;

namespace Corvane.App.Graph;

/// <summary>The picture of the plot in the window. It is painted once, and only copied when something moves over it.</summary>
internal sealed class PlotPicture(Rect bounds, StrokeRenderInstructionPackage package) : PixelPicture(bounds)
{
    private SKImage? _pixels;
    private float _scale;

    public override void Dispose()
    {
        _pixels?.Dispose();
        package.Dispose();
    }

    protected override void Draw(SKCanvas canvas, float scale)
    {
        if (_pixels is null || _scale != scale)
        {
            _pixels?.Dispose();
            (_pixels, _scale) = (package.Paint(scale), scale);
        }

        canvas.DrawImage(_pixels, 0, 0);
    }
}
