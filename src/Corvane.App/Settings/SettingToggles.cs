using Corvane.App.Widgets;

namespace Corvane.App.DiverSettings;

/// <summary>The choices of a setting below its title, of which exactly one is on.</summary>
public sealed class SettingToggles : CVUI_ToggleColumn, ISettingRow
{
    public SettingToggles() => IsChoice = true;

    public required ISettingsProperty Setting
    {
        get;
        set
        {
            field = value;
            SetToggles(value.Title, value.SelectionList);
            Toggled += (index, _) => value.Value = index;
        }
    }

    public void Show() => ForceToggleIndexToState(Setting.Value, toOn: true);
}
