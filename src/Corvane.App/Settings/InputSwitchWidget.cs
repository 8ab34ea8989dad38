using Corvane.App.Widgets;

namespace Corvane.App.DiverSettings;

/// <summary>A row that turns a setting on and off, with the names that its two choices have.</summary>
public sealed class InputSwitchWidget : RowSwitchButton, ISettingRow
{
    public required ISettingsProperty Setting
    {
        get;
        set
        {
            field = value;
            this[!ContentProperty] = Term.Binding(value.Title);
            if (value.SelectionList is [var off, var on]) (OffText, OnText) = (off, on);
            OnValueChanged += isOn => value.Value = isOn ? 1 : 0;
        }
    }

    protected override Type StyleKeyOverride => typeof(RowSwitchButton);

    public void Show() => IsChecked = Setting.Value > 0;
}
