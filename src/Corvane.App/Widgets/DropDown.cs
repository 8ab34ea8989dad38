using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Controls.Templates;
using Avalonia.Data;
using Avalonia.Data.Converters;
using Avalonia.Input;
using Avalonia.Interactivity;

namespace Corvane.App.Widgets;

/// <summary>
/// A choice from a list. While the list is closed, the mouse wheel scrolls the panel around it and leaves the choice alone.
/// </summary>
public class DropDown : ComboBox
{
    // Scrolling to an item of the open list must not scroll the panel beneath it, too.
    public DropDown() => AddHandler(RequestBringIntoViewEvent, (_, e) => e.Handled |= e.TargetObject != this);

    /// <summary>The diver has picked the item that was chosen already.</summary>
    public event Action? ChosenAgain;

    /// <summary>Whether the items are terms, which are shown in the diver's language and found by typing in it.</summary>
    public bool ItemsAreTerms
    {
        set
        {
            if (!value) return;
            ItemTemplate = new FuncDataTemplate<string>((term, _) => new TextBlock { [!TextBlock.TextProperty] = Term.Binding(term ?? "") });
            TextSearch.SetTextBinding(this, CompiledBinding.Create((string term) => term, converter: new FuncValueConverter<string, string>(term => LocalizeHelper.Get(term ?? ""))));
        }
    }

    protected override Type StyleKeyOverride => typeof(ComboBox);

    protected override void OnPointerWheelChanged(PointerWheelEventArgs e)
    {
        if (IsDropDownOpen) base.OnPointerWheelChanged(e);
    }

    public override bool UpdateSelectionFromEvent(Control container, RoutedEventArgs eventArgs)
    {
        var former = SelectedIndex;
        var hasChosen = base.UpdateSelectionFromEvent(container, eventArgs);
        if (hasChosen && SelectedIndex == former) ChosenAgain.Raise();
        return hasChosen;
    }
}
