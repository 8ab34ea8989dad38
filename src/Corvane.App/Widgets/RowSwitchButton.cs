using Avalonia.Controls.Primitives;

namespace Corvane.App.Widgets;

/// <summary>A row of settings: its title, "On" or "Off", and a switch. A click anywhere on the row turns it.</summary>
public sealed class RowSwitchButton : ToggleButton
{
    /// <summary>The diver turned the switch. It is not raised when code does.</summary>
    public event Action<bool>? OnValueChanged;

    protected override void Toggle()
    {
        base.Toggle();
        OnValueChanged.Raise(IsChecked == true);
    }
}
