using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Controls.Templates;
using Avalonia.Data;
using Avalonia.Data.Converters;
using Avalonia.Input;
using Avalonia.Interactivity;

namespace Corvane.App.Widgets;

/// <summary>A choice from a list. The wheel scrolls the panel around it, and chooses nothing on the way.</summary>
public class DropDown : ComboBox
{
    // The list lies over the panel: a choice that comes into view there must not scroll the panel.
    public DropDown() => AddHandler(RequestBringIntoViewEvent, (_, e) => e.Handled |= e.TargetObject != this);

    /// <summary>The diver took from the list what was chosen already.</summary>
    public event Action? ChosenAgain;

    /// <summary>The items are shown, and found by typing, in the diver's language.</summary>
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
