using Corvane.TestKit;
using static Corvane.Foundation.SettingDefinitions;

namespace Corvane.Foundation.Tests;

public sealed class SettingsTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly List<string> _heard = [];

    public SettingsTests()
    {
        Settings.SettingsChanged += () => _heard.Add("settings");
        Settings.blueToothModeChange += value => _heard.Add($"mode {value}");
        Settings.blueToothScanPriorityChange += value => _heard.Add($"priority {value}");
        Settings.deviceOrientationChanged += value => _heard.Add($"orientation {value}");
        Settings.defaultAutoDiveLogDownloadChanged += value => _heard.Add($"download {value}");
    }

    [Fact]
    public void A_new_installation_begins_with_the_defaults()
    {
        Assert.Equal(LengthUnits.Metric, Settings.LengthUnit);
        Assert.Equal(TankUnits.PSI, Settings.TankUnit);
        Assert.Equal(TimeUnits.AMPM, Settings.TimeFormat);
        Assert.Equal(SORT_SETTINGS.Number_DESC, Settings.sortSetting);
        Assert.True(Settings.AutoUpdateTimeEnabled);
        Assert.Equal((1, 1, 1, 0), (Settings.ToastEnabledState, Settings.AutoSyncMiniStatusVisible, Settings.MobileDeviceOrientation, Settings.DiveComputerAutoDownloadDefault));
    }

    [Fact]
    public void A_unit_tells_only_of_a_change_that_shows()
    {
        Preferences.SetInt("LengthUnits", 5);
        Assert.Equal(LengthUnits.Imperial, Settings.LengthUnit);

        Settings.SetLengthUnits(1);
        Assert.Empty(_heard);
        Assert.Equal(1, Preferences.GetInt("LengthUnits"));

        Settings.SetLengthUnits(0);
        Settings.SetDateUnits(2);
        Assert.Equal(["settings", "settings"], _heard);
        Assert.Equal(DateTimeUnits.MDY, Settings.DateFormat);
    }

    public static TheoryData<Action, string[]> Writes => new()
    {
        { () => Settings.AutoSyncLocalChangeDelayIndex = 0, ["settings"] },
        { () => Settings.BluetoothUiMode = 1, ["settings", "mode 1"] },
        { () => Settings.BluetoothScanPriority = 1, ["settings", "priority 1"] },
        { () => Settings.ToastEnabledState = 0, [] },
        { () => Settings.MobileDeviceOrientation = 4, ["orientation 4"] },
        { () => Settings.DiveComputerAutoDownloadDefault = 1, ["download 1"] },
        { () => Settings.AutoUpdateTimeEnabled = false, [] },
        { () => Settings.sortSetting = SORT_SETTINGS.Depth_ASC, [] },
    };

    [Theory]
    [MemberData(nameof(Writes), DisableDiscoveryEnumeration = true)]
    public void Each_setting_tells_its_own_listeners(Action write, string[] heard)
    {
        write();
        Assert.Equal(heard, _heard);
    }

    [Fact]
    public void A_failing_listener_does_not_keep_the_news_from_the_others()
    {
        using var log = new CapturedLog();
        Settings.Dispose();
        Settings.SettingsChanged += () => throw new InvalidOperationException("closed screen");
        Settings.SettingsChanged += () => _heard.Add("second");

        Settings.ForceSettingsChanged();

        Assert.Equal(["second"], _heard);
        Assert.Contains(log.Lines, line => line.Contains("closed screen"));
    }

    [Theory]
    [InlineData("Date_DESC", SORT_SETTINGS.Date_DESC)]
    [InlineData("date_desc", SORT_SETTINGS.Number_DESC)]
    [InlineData("3", SORT_SETTINGS.Number_DESC)]
    public void The_sort_order_is_stored_by_its_name(string stored, SORT_SETTINGS order)
    {
        Preferences.SetText("SortSetting", stored);
        Assert.Equal(order, Settings.sortSetting);
    }

    [Theory]
    [InlineData("False", false)]
    [InlineData("false", true)]
    public void Only_the_exact_False_stops_the_clock_setting(string stored, bool enabled)
    {
        Preferences.SetText("AutoTimeEnabled", stored);
        Assert.Equal(enabled, Settings.AutoUpdateTimeEnabled);
    }

    [Fact]
    public void The_installation_gets_one_id_for_good()
    {
        using var folder = new TemporaryFolder();
        _settings.Restart(folder.Path);
        var id = Settings.DeviceUniqueIdentifier;
        Assert.True(Guid.TryParseExact(id, "D", out _));

        _settings.Restart(folder.Path);
        Assert.Equal(id, Settings.DeviceUniqueIdentifier);
    }

    [Fact]
    public void Nothing_syncs_by_itself_during_a_migration()
    {
        MachinePorts.OpenAccount = new PlayedAccount { SyncsItself = true };
        Assert.True(Settings.IsAutoSyncEnabled);
        Settings.IsMigrating = true;
        Assert.False(Settings.IsAutoSyncEnabled);
    }

    [Fact]
    public void A_stored_position_outside_its_list_means_the_first_or_last_choice()
    {
        var delays = SettingsSelectionDisplayInformation.AutoSaveNoteDelayData;
        Assert.Equal((5, 5_000), (delays.TimeSecondsFromIndex(-3), delays.TimeMsFromIndex(-3)));
        Assert.Equal(("settings/never", -1, -1000), (delays.SelectedName(9), delays.TimeSecondsFromIndex(9), delays.TimeMsFromIndex(9)));

        var orientations = SettingsSelectionDisplayInformation.MobileOrientationMapping;
        Assert.Equal((2, 0), (orientations.IndexOf(4), orientations.IndexOf(2)));
    }

    public void Dispose()
    {
        Settings.Dispose();
        MachinePorts.OpenAccount = new NoOpenAccount();
        Settings.IsMigrating = false;
        _settings.Dispose();
    }
}
