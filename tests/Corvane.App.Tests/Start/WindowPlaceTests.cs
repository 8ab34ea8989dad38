/*
 * Remembers the place of one main window in fresh settings and restores it to a second one, as
 * happens between two runs of the application.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Headless.XUnit;
using Corvane.App.Start;
using Corvane.TestKit;

namespace Corvane.App.Tests.Start;

public class WindowPlaceTests
{
    /// <summary>
    /// At x = 9000 the window lies beside the screen, and at y = -300 its title lies above it. In
    /// both cases the size returns but the place does not.
    /// </summary>
    [AvaloniaTheory]
    [InlineData(100, 60, 800, 500, true)]
    [InlineData(9000, 60, 800, 500, false)]
    [InlineData(100, -300, 800, 500, false)]
    public void A_window_comes_back_as_it_was_closed_where_a_screen_still_shows_its_title(int x, int y, int width, int height, bool isPlaceKept)
    {
        using var settings = new FreshSettings();
        var window = new MainWindow { Width = width, Height = height };
        window.Show();
        window.Position = new PixelPoint(x, y);
        WindowPlace.Remember(window);
        window.Close();

        var next = new MainWindow();
        WindowPlace.Restore(next);
        Assert.Equal((width, height), (next.Width, next.Height));
        Assert.Equal(isPlaceKept, next is { WindowStartupLocation: WindowStartupLocation.Manual, Position: var place } && place == new PixelPoint(x, y));
    }

    [AvaloniaFact]
    public void A_window_that_was_always_maximized_comes_back_maximized()
    {
        using var settings = new FreshSettings();
        // Maximized from the beginning and never shown, this window had no normal place to
        // remember, so the state has to survive without one.
        WindowPlace.Remember(new MainWindow { WindowState = WindowState.Maximized });
        var next = new MainWindow();
        WindowPlace.Restore(next);
        Assert.Equal(WindowState.Maximized, next.WindowState);
    }
}
