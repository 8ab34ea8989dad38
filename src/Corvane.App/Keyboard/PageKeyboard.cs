using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Threading;

namespace Corvane.App.Keyboard;

/// <summary>Keeps the keyboard on pages whose controls come and go.</summary>
public static class PageKeyboard
{
    /// <summary>
    /// Has to be called before a change. If the control with the keyboard disappears or is disabled, the page gets the keyboard, and
    /// the Tab key begins at its top.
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
