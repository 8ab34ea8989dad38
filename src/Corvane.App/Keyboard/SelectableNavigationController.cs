using Avalonia.Controls;
using Avalonia.Input;

namespace Corvane.App.Keyboard;

/// <summary>
/// Tab and Enter lead from field to field, in the order of <see cref="KeyboardNavigation.TabIndexProperty"/>. Enter does
/// so only where it has no other use, as on a button or in a text of several lines.
/// </summary>
public sealed class SelectableNavigationController
{
    private readonly LeftShift _leftShift;

    public SelectableNavigationController(InputElement area)
    {
        _leftShift = new LeftShift(area);
        area.KeyDown += Move;
    }

    private void Move(object? sender, KeyEventArgs e)
    {
        if (e.Key is not (Key.Tab or Key.Enter) || e.KeyModifiers.HasFlag(KeyModifiers.Control)) return;
        var direction = _leftShift.IsHeldWith(e) ? NavigationDirection.Previous : NavigationDirection.Next;
        if (TopLevel.GetTopLevel((Control)sender!)?.FocusManager?.FindNextElement(direction) is not { } next) return;
        e.Handled = next.Focus(NavigationMethod.Tab);
        if (next is TextBox { Text: { } text } field) field.SelectionStart = field.SelectionEnd = text.Length;
    }
}
