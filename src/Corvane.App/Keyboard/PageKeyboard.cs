using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Threading;

namespace Corvane.App.Keyboard;

/// <summary>For pages on which controls come and go.</summary>
public static class PageKeyboard
{
    /// <summary>
    /// To call before a change: a control that disappears or cannot be used any more takes the keyboard with it. The Tab key
    /// then begins at the top of the page.
    /// </summary>
    public static void KeepKeyboard(this Control page)
    {
        if (page.IsKeyboardFocusWithin) Dispatcher.UIThread.Post(Keep, DispatcherPriority.Input);

        void Keep()
        {
            var focused = TopLevel.GetTopLevel(page)?.FocusManager?.GetFocusedElement();
            if (focused is not Control { IsEffectivelyEnabled: true, IsEffectivelyVisible: true }) (page.Parent as InputElement)?.Focus();
        }
    }
}
