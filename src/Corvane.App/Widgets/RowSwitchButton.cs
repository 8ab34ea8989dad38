using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;

namespace Corvane.App.Widgets;

/// <summary>A row of settings: its title, "On" or "Off", and a switch. A click anywhere on the row turns it.</summary>
public class RowSwitchButton : ToggleButton
{
    private TextBlock? _state;

    /// <summary>The diver has turned the switch. Not raised when code turns it.</summary>
    public event Action<bool>? OnValueChanged;

    /// <summary>Key of the text in the catalogue, shown while the switch is off.</summary>
    public string OffText { get; set; } = "common/off";

    /// <summary>Key of the text in the catalogue, shown while the switch is on.</summary>
    public string OnText { get; set; } = "common/on";

    protected override void OnApplyTemplate(TemplateAppliedEventArgs e)
    {
        base.OnApplyTemplate(e);
        _state = e.NameScope.Get<TextBlock>("PART_State");
        ShowState();
    }

    protected override void OnPropertyChanged(AvaloniaPropertyChangedEventArgs change)
    {
        base.OnPropertyChanged(change);
        if (change.Property == IsCheckedProperty) ShowState();
    }

    protected override void Toggle()
    {
        base.Toggle();
        OnValueChanged.Raise(IsChecked == true);
    }

    private void ShowState() => _state?.Bind(TextBlock.TextProperty, Term.Binding(IsChecked == true ? OnText : OffText));
}
