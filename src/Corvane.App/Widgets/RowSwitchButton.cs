using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;

namespace Corvane.App.Widgets;

/// <summary>A row of settings: its title, "On" or "Off", and a switch. A click anywhere on the row turns it.</summary>
public class RowSwitchButton : ToggleButton
{
    private TextBlock? _state;

    /// <summary>The diver turned the switch. It is not raised when code does.</summary>
    public event Action<bool>? OnValueChanged;

    /// <summary>A term from the text catalogue.</summary>
    public string OffText { get; set; } = "common/off";

    /// <summary>A term from the text catalogue.</summary>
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
