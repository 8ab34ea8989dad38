namespace Corvane.App.DiverSettings;

/// <summary>Something on a page that shows a setting and changes it.</summary>
public interface ISettingRow
{
    /// <summary>Set once, by the page, before the row is shown.</summary>
    ISettingsProperty Setting { set; }

    /// <summary>Shows what the setting is now.</summary>
    void Show();
}
