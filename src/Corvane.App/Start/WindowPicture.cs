/*
 * Draws the window into a bitmap and writes it as a PNG file. SaveAndQuit waits for the window to
 * settle, saves and ends the application, with exit code 1 if a step throws. ScreenShotter calls
 * GetSize and Save directly, without that wait.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.ApplicationLifetimes;
using Avalonia.Media.Imaging;
using Avalonia.Threading;

namespace Corvane.App.Start;

/// <summary>Saves pictures of the window, as the command line or the support tools ask for them.</summary>
public static class WindowPicture
{
    public static async Task SaveAndQuit(Window window, string path, IClassicDesktopStyleApplicationLifetime lifetime)
    {
        try
        {
            await Settle();
            Save(window, path);
            lifetime.TryShutdown();
        }
        catch (Exception ex)
        {
            LogManager.Trace($"No picture saved: {ex.Message}", LogManager.LOGLEVEL.ERROR);
            lifetime.Shutdown(1);
        }
    }

    /// <summary>
    /// Bounds don't include the screen's scaling: 800 x 600 at 1.5 gives 1200 x 900 pixels. The
    /// casts cut off fractions.
    /// </summary>
    public static PixelSize GetSize(Window window) => new((int)(window.Bounds.Width * window.RenderScaling), (int)(window.Bounds.Height * window.RenderScaling));

    public static void Save(Window window, string path)
    {
        // The resolution grows with the pixel size, or the window would fill only part of the
        // picture on a scaled screen.
        using var picture = new RenderTargetBitmap(GetSize(window), new Vector(96, 96) * window.RenderScaling);
        picture.Render(window);
        picture.Save(path, PngBitmapEncoderOptions.Default);
    }

    private static async Task Settle()
    {
        for (var i = 0; i < 5; i++)
        {
            // Five rounds take at least half a second, and each also waits until the UI thread has
            // nothing more urgent to do.
            await Task.Delay(100);
            await Dispatcher.UIThread.InvokeAsync(() => { }, DispatcherPriority.SystemIdle);
        }
    }
}
