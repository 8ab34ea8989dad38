/*
 * Renders a window headlessly and writes the frame as a PNG below the checkout root, creating the
 * folder when needed and throwing if there was no frame to save.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Headless;
using Avalonia.Media.Imaging;
using Corvane.TestKit;

namespace Corvane.App.Tests;

/// <summary>Pictures of windows for people to look at, in <c>artifacts/pictures</c>.</summary>
public static class Picture
{
    public static void Save(Window window, string name)
    {
        using var frame = window.CaptureRenderedFrame() ?? throw new InvalidOperationException("The window drew nothing.");
        var folder = Directory.CreateDirectory(Path.Combine(Checkout.Root, "artifacts", "pictures"));
        frame.Save(Path.Combine(folder.FullName, name + ".png"), PngBitmapEncoderOptions.Default);
    }
}
