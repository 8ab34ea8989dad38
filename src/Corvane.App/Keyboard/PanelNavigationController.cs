using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;
using Avalonia.VisualTree;

namespace Corvane.App.Keyboard;

/// <summary>Switches between the tabs of the panel that has the keyboard, with Ctrl and Tab, Page Down or Page Up.</summary>
public sealed class PanelNavigationController
{
    private readonly InputElement _window;
    private readonly KeyRepeat _heldKey;
    private readonly LeftShift _leftShift;

    public PanelNavigationController(InputElement window)
    {
        _window = window;
        _heldKey = new KeyRepeat(window);
        _leftShift = new LeftShift(window);
        // Tunnelling comes before the fields and lists, which have uses of their own for these keys.
        window.AddHandler(InputElement.KeyDownEvent, Navigate, RoutingStrategies.Tunnel);
        window.AddHandler(InputElement.KeyUpEvent, (_, e) =>
        {
            if (e.Key is Key.LeftCtrl or Key.RightCtrl) _heldKey.Release();
        }, RoutingStrategies.Tunnel);
    }

    private void Navigate(object? sender, KeyEventArgs e)
    {
        if (e.Key is not (Key.Tab or Key.PageDown or Key.PageUp) || !e.KeyModifiers.HasFlag(KeyModifiers.Control)) return;
        e.Handled = true;
        var forwards = e.Key == Key.PageDown || (e.Key == Key.Tab && !_leftShift.IsHeldWith(e));
        _heldKey.Press(e.Key, () => NavigateToNextPanel(forwards));
    }

    private void NavigateToNextPanel(bool forwards)
    {
        var focused = TopLevel.GetTopLevel(_window)?.FocusManager?.GetFocusedElement() as InputElement;
        if (focused?.FindAncestorOfType<TabControl>(includeSelf: true) is not { } tabs) return;
        var seen = tabs.GetRealizedContainers().OfType<TabItem>().Where(tab => tab.IsVisible).ToList();
        if (seen.Count == 0) return;
        var next = seen[(seen.FindIndex(tab => tab.IsSelected) + (forwards ? 1 : seen.Count - 1)) % seen.Count];
        // The focus must leave the old tab's content before that is removed. It stays on the new header when nothing below can take it.
        next.Focus(NavigationMethod.Tab);
        next.IsSelected = true;
        tabs.UpdateLayout();
        (tabs.SelectedContent as Control)?.GetSelfAndVisualDescendants().OfType<InputElement>()
            .FirstOrDefault(element => element is { Focusable: true, IsEffectivelyEnabled: true, IsEffectivelyVisible: true })?.Focus(NavigationMethod.Tab);
    }
}
