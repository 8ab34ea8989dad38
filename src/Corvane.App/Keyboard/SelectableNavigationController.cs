using System.Globalization;
using Avalonia.Controls;
using Avalonia.Input;

namespace Corvane.App.Keyboard;

/// <summary>
/// Makes it easy to fill in an area of fields with the keyboard. Enter leads to the next field like the Tab key, except where it has
/// another use, as on a button or in a text of several lines. In a field reached so, the cursor stands behind the text, while a
/// number is selected to be typed anew.
/// </summary>
public sealed class SelectableNavigationController
{
    public SelectableNavigationController(InputElement area)
    {
        area.KeyDown += HandOnEnterAsTab;
        area.GotFocus += GoToEndOfText;
    }

    private static void HandOnEnterAsTab(object? sender, KeyEventArgs e)
    {
        if (e.Key != Key.Enter || e.KeyModifiers.HasFlag(KeyModifiers.Control)) return;
        var tab = new KeyEventArgs { RoutedEvent = e.RoutedEvent, Key = Key.Tab, KeyModifiers = e.KeyModifiers, KeyDeviceType = e.KeyDeviceType };
        ((InputElement)sender!).RaiseEvent(tab);
        e.Handled = tab.Handled;
    }

    private static void GoToEndOfText(object? sender, FocusChangedEventArgs e)
    {
        if (e is not { NavigationMethod: NavigationMethod.Tab, Source: TextBox { Text: { } text } field }) return;
        field.SelectionStart = double.TryParse(text, CultureInfo.CurrentCulture, out _) ? 0 : text.Length;
        field.SelectionEnd = text.Length;
    }
}
