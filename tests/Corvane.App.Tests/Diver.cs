using Avalonia;
using Avalonia.Controls;
using Avalonia.Headless;
using Avalonia.Input;
using Avalonia.Threading;

namespace Corvane.App.Tests;

/// <summary>What a diver does with the keyboard and the mouse.</summary>
public static class Diver
{
    public static void Press(this Window window, params Key[] keys)
    {
        foreach (var key in keys)
        {
            Dispatcher.UIThread.RunJobs();
            window.KeyPress(key, RawInputModifiers.None, PhysicalKey.None, null);
            window.KeyRelease(key, RawInputModifiers.None, PhysicalKey.None, null);
        }

        Dispatcher.UIThread.RunJobs();
    }

    /// <summary>Clicks the middle of the control.</summary>
    public static void Click(this TopLevel window, Control control)
    {
        Dispatcher.UIThread.RunJobs();
        window.Click(control.TranslatePoint(new Rect(control.Bounds.Size).Center, window)!.Value);
    }

    public static void Click(this TopLevel window, Point point)
    {
        Dispatcher.UIThread.RunJobs();
        window.MouseDown(point, MouseButton.Left);
        window.MouseUp(point, MouseButton.Left);
        Dispatcher.UIThread.RunJobs();
    }
}
