namespace Corvane.App.DiverSettings;

/// <summary>A control that shows a setting and changes it.</summary>
public interface ISettingRow
{
    /// <summary>Set once, by the page, before the row is shown.</summary>
    ISettingsProperty Setting { get; set; }

    /// <summary>Shows what the setting is now.</summary>
    void Show();
}
