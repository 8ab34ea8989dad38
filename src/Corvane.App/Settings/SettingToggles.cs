using Corvane.App.Widgets;

namespace Corvane.App.DiverSettings;

/// <summary>The choices of a setting below its title. Exactly one is on, and a click on another is written once.</summary>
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
