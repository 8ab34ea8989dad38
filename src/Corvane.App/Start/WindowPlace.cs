using System.Globalization;
using Avalonia;
using Avalonia.Controls;

namespace Corvane.App.Start;

/// <summary>Remembers the size and place in which the window was closed. It opens there again if that is still on a screen.</summary>
public static class WindowPlace
{
    private const string PlacePreference = "WindowPlace";
    private const string MaximizedPreference = "WindowIsMaximized";

    public static void Remember(Window window)
    {
        Preferences.SetInt(MaximizedPreference, window.WindowState == WindowState.Maximized ? 1 : 0);
        if (window.WindowState != WindowState.Normal) return;
        int[] place = [window.Position.X, window.Position.Y, (int)window.ClientSize.Width, (int)window.ClientSize.Height];
        PreferencesUtility.SetList(PlacePreference, place.Select(number => number.ToString(CultureInfo.InvariantCulture)), ' ');
    }

    public static void Restore(MainWindow window)
    {
        // This comes first: if the window was maximised whenever it closed, no place is stored, and the method ends below.
        if (Preferences.GetInt(MaximizedPreference) == 1) window.WindowState = WindowState.Maximized;
        var place = PreferencesUtility.GetList(PlacePreference, ' ').ConvertAll(text => int.TryParse(text, CultureInfo.InvariantCulture, out var number) ? number : 0);
        if (place is not [var x, var y, > 0 and var width, > 0 and var height]) return;
        // The middle of the title bar must be on a screen, so that the diver can move the window.
        var screen = window.Screens.All.FirstOrDefault(screen => screen.WorkingArea.Contains(new PixelPoint(x + width / 2, y)));
        window.SetSize(new Size(width, height), screen);
        if (screen is not null) (window.WindowStartupLocation, window.Position) = (WindowStartupLocation.Manual, new PixelPoint(x, y));
    }
}
