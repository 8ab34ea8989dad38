using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Input;

namespace Corvane.App.Keyboard;

/// <summary>
/// Remembers which control had the keyboard before something opened over it, to give it back. If the focus was marked, it is again.
/// </summary>
public sealed class FocusBefore
{
    private readonly IInputElement? _element;
    private readonly bool _wasSeen;

    public FocusBefore(TopLevel? window)
    {
        var focused = window?.FocusManager?.GetFocusedElement();
        _wasSeen = (focused as StyledElement)?.Classes.Contains(":focus-visible") == true;
        // An item of an open list is gone when the keyboard comes back, so its list gets it.
        _element = focused is ComboBoxItem choice ? ItemsControl.ItemsControlFromItemContainer(choice) : focused;
    }

    public Control? Focused => _element as Control;

    /// <summary>Gives the keyboard back when a flyout closes. The flyout would do so itself, but without marking the focus.</summary>
    public static void ReturnFrom(PopupFlyoutBase flyout)
    {
        FocusBefore? before = null;
        flyout.Opening += (_, _) => before = new(TopLevel.GetTopLevel(flyout.Target));
        flyout.Closing += (_, _) => before?.Return();
    }

    /// <summary>Gives the keyboard back, but not as the Tab key would, with which a field selects its text.</summary>
    public void Return()
    {
        if (_element is Visual { IsEffectivelyVisible: true }) _element.Focus(_wasSeen ? NavigationMethod.Directional : NavigationMethod.Unspecified);
    }
}
