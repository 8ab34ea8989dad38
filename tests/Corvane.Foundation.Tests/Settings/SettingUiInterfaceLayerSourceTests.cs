using Corvane.TestKit;

namespace Corvane.Foundation.Tests;

public sealed class SettingUiInterfaceLayerSourceTests : IDisposable
{
    private readonly FreshSettings _settings = new();

    public void Dispose()
    {
        MachinePorts.OpenAccount = new NoOpenAccount();
        _settings.Dispose();
    }

    [Fact]
    public void The_catalogue_has_all_settings_in_their_order()
        => Assert.Equal(
            [
                "ScreenDPIPref", "LengthUnit", "TemperatureUnit", "TankUnit", "DateFormat", "TimeFormat",
                "GraphGridStyleState", "AutoUpdateTimeEnabled", "IsAutoSyncEnabled", "BluetoothUiMode",
                "BluetoothScanPriority", "AutoSaveNoteIntervalIndex", "AutoSyncLocalChangeDelayIndex",
                "AutoSyncMiniStatusVisible", "ToastEnabledState", "MobileDeviceOrientation", "DisplayLanguage", "VolumeUnit", "WeightUnit",
                "DiveComputerAutoDownloadDefault",
            ],
            SettingUiInterfaceLayerSource.Sources.Keys);

    /// <summary>Catches a setting that reads from one place and writes to another, or shares its place.</summary>
    [Fact]
    public void Each_setting_keeps_what_was_chosen_through_a_restart_and_changes_no_other()
    {
        using var folder = new TemporaryFolder();
        MachinePorts.OpenAccount = new PlayedAccount();
        _settings.Restart(folder.Path);
        var expected = SettingUiInterfaceLayerSource.Sources.ToDictionary(entry => entry.Key, entry => entry.Value.Value);
        foreach (var (id, setting) in SettingUiInterfaceLayerSource.Sources.Reverse())
        {
            for (var choice = 0; choice < setting.SelectionList.Count; choice++)
            {
                setting.Value = expected[id] = choice;
                Assert.Equal(setting.SelectionList[choice], setting.SelectionName);
            }

            _settings.Restart(folder.Path);
            Assert.Equal(expected, SettingUiInterfaceLayerSource.Sources.ToDictionary(entry => entry.Key, entry => entry.Value.Value));
        }
    }

    [Theory]
    [InlineData("ToastEnabledState", "ToastEnabledState", 7, "ERROR_7_2")]
    [InlineData("ToastEnabledState", "ToastEnabledState", -1, "common/disabled")]
    [InlineData("AutoSaveNoteIntervalIndex", "AutoSaveNoteChangeDelayIndex", 9, "settings/never")]
    [InlineData("MobileDeviceOrientation", "MobileDeviceOrientation", 2, "settings/portrait")]
    public void A_stored_value_without_a_choice_is_named_all_the_same(string id, string key, int stored, string name)
    {
        Preferences.SetInt(key, stored);
        Assert.Equal(name, SettingUiInterfaceLayerSource.GetSource(id).SelectionName);
    }

    [Fact]
    public void The_orientation_is_stored_as_its_code()
    {
        SettingUiInterfaceLayerSource.GetSource("MobileDeviceOrientation").Value = 2;
        Assert.Equal(4, Settings.MobileDeviceOrientation);
    }

    [Theory]
    [InlineData(5, "C")]
    [InlineData(-1, "A")]
    public void A_setting_of_a_single_screen_shows_its_first_or_last_choice_for_a_value_beyond_them(int value, string name)
        => Assert.Equal(name, SettingInterfaceFactory.CreateDecorator("Letter", ["A", "B", "C"], _ => { }, () => value).SelectionName);
}
