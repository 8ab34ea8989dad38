using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Input;

namespace Corvane.App.Keyboard;

/// <summary>Where the keyboard was before something opened over it. Whoever works by keys sees it there again.</summary>
public sealed class FocusBefore
{
    private readonly IInputElement? _element;
    private readonly bool _wasSeen;

    public FocusBefore(TopLevel? window)
    {
        var focused = window?.FocusManager?.GetFocusedElement();
        _wasSeen = (focused as StyledElement)?.Classes.Contains(":focus-visible") == true;
        // The open list is gone by then.
        _element = focused is ComboBoxItem choice ? ItemsControl.ItemsControlFromItemContainer(choice) : focused;
    }

    public bool IsText => _element is TextBox;

    /// <summary>A flyout gives the keyboard back by itself, but so that nobody sees it.</summary>
    public static void ReturnFrom(PopupFlyoutBase flyout)
    {
        FocusBefore? before = null;
        flyout.Opening += (_, _) => before = new(TopLevel.GetTopLevel(flyout.Target));
        flyout.Closing += (_, _) => before?.Return();
    }

    /// <summary>Not by way of the Tab key, with which a field selects its text.</summary>
    public void Return()
    {
        if (_element is Visual { IsEffectivelyVisible: true }) _element.Focus(_wasSeen ? NavigationMethod.Directional : NavigationMethod.Unspecified);
    }
}
