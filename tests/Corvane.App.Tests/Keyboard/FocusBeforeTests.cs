/*
 * Checks that a flyout registered with FocusBefore.ReturnFrom hands the focus back visibly to its
 * button when Escape closes it.
 */
using Avalonia.Controls;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.Threading;
using Corvane.App.Keyboard;

namespace Corvane.App.Tests.Keyboard;

public sealed class FocusBeforeTests
{
    [AvaloniaFact]
    public void A_menu_that_Escape_closes_leaves_the_keyboard_on_its_button_for_all_to_see()
    {
        var menu = new MenuFlyout { Items = { new MenuItem { Header = "One" } } };
        FocusBefore.ReturnFrom(menu);
        var button = new Button { Flyout = menu };
        var window = new Window { Content = button };
        window.Show();
        // Arriving by Tab makes this keyboard focus, the kind for which Avalonia sets
        // :focus-visible.
        button.Focus(NavigationMethod.Tab);

        window.Press(Key.Enter);
        Dispatcher.UIThread.RunJobs();
        // The button has lost the focus here, which proves that it later comes back.
        Assert.Equal((true, false), (menu.IsOpen, button.IsFocused));
        window.Press(Key.Escape);
        Dispatcher.UIThread.RunJobs();
        Assert.Equal((false, true, true), (menu.IsOpen, button.IsFocused, button.Classes.Contains(":focus-visible")));
        window.Close();
    }
}
