using System.Runtime.InteropServices;
using Avalonia;
using Avalonia.Controls;
using Avalonia.Headless.XUnit;
using Avalonia.Media;
using Avalonia.Media.Imaging;
using Avalonia.Platform;
using Corvane.App.Widgets;
using Corvane.TestKit;

namespace Corvane.App.Tests.Widgets;

public class CropAreaTests
{
    /// <summary>A picture of 200 × 100, red on the left and blue on the right, seen through a square.</summary>
    [AvaloniaTheory]
    [InlineData(1, 0, 0, 'R', 'B')]
    [InlineData(1, 180, 0, 'B', 'R')]
    [InlineData(1, 0, 0.5, 'R', 'R')]
    [InlineData(0.25, 0, 0, '-', '-')]
    public void What_the_frame_shows_is_taken(double zoom, double angle, double shift, char left, char right)
    {
        var area = new CropArea { Picture = TwoColours(), Zoom = zoom, Angle = angle, Shift = new Vector(shift, 0), CaptureSize = new PixelSize(40, 40) };
        using var taken = area.Capture();
        Assert.Equal((left, right), (ColourAt(taken, 5), ColourAt(taken, 35)));
    }

    [AvaloniaFact]
    public async Task A_chosen_picture_has_its_own_colours()
    {
        using var folder = new TemporaryFolder();
        var path = folder.File("picture.png");
        TwoColours().Save(path, PngBitmapEncoderOptions.Default);
        var cropper = new ImageCropperTextureView();

        await cropper.LoadImage(path);

        var picture = (Bitmap)cropper.FindControl<CropArea>("Area")!.Picture!;
        Assert.Equal(('R', 'B'), (ColourAt(picture, 5), ColourAt(picture, 195)));
    }

    internal static RenderTargetBitmap TwoColours()
    {
        var picture = new RenderTargetBitmap(new PixelSize(200, 100));
        using var context = picture.CreateDrawingContext();
        context.FillRectangle(Brushes.Red, new Rect(0, 0, 100, 100));
        context.FillRectangle(Brushes.Blue, new Rect(100, 0, 100, 100));
        return picture;
    }

    private static char ColourAt(Bitmap picture, int x)
    {
        var pixel = new byte[4];
        var handle = GCHandle.Alloc(pixel, GCHandleType.Pinned);
        picture.CopyPixels(new PixelRect(x, 20, 1, 1), handle.AddrOfPinnedObject(), 4, 4);
        handle.Free();
        var (red, blue) = picture.Format == PixelFormat.Rgba8888 ? (pixel[0], pixel[2]) : (pixel[2], pixel[0]);
        return red > 200 ? 'R' : blue > 200 ? 'B' : '-';
    }
}
