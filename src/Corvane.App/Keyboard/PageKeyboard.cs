using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.LogicalTree;
using Avalonia.Threading;

namespace Corvane.App.Keyboard;

/// <summary>Keeps the keyboard on pages whose controls come and go.</summary>
public static class PageKeyboard
{
    /// <summary>Opens the tabs and sections around the control. It can take the keyboard when they have been laid out.</summary>
    public static void Uncover(this Control control)
    {
        foreach (var around in control.GetLogicalAncestors())
        {
            if (around is TabItem tab) tab.IsSelected = true;
            else if (around is Expander section) section.IsExpanded = true;
        }
    }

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
