using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;

namespace Corvane.App.Widgets;

/// <summary>A menu that hangs below its button. The arrow keys go through its entries, which are buttons with the class "entry".</summary>
public class MenuCard : ItemsControl
{
    protected override Type StyleKeyOverride => typeof(MenuCard);

    protected override void OnLoaded(RoutedEventArgs e)
    {
        base.OnLoaded(e);
        Focus();
    }

    /// <summary>An opened menu has the keyboard itself, with no entry marked. The down key then goes to the first entry.</summary>
    protected override void OnKeyDown(KeyEventArgs e)
    {
        base.OnKeyDown(e);
        if (e.Source == this && e.Key == Key.Down) e.Handled = Items.OfType<Button>().First().Focus(NavigationMethod.Directional);
    }
}
