/*
 * Ties each setting's title and choices to the delegates that read and store it, so that screens
 * can treat them all alike through ISettingsProperty. A screen finds an entry by id in Sources or
 * through GetSource; reading its Value runs the getter and assigning it runs the setter, so
 * entries hold no copy of the value. Values are positions among the choices: switches kept as a
 * bool become 0 or 1, and the device orientation is translated from and to what is stored. Entries
 * keep the order in which they are listed. Listing an id twice would not fail, but replace the
 * earlier entry.
 */
using Choices = Corvane.Foundation.SettingsSelectionDisplayInformation;

namespace Corvane.Foundation;

/// <summary>The catalogue of all settings: what each is called, what can be chosen, and where the choice is kept.</summary>
public static class SettingUiInterfaceLayerSource
{
    /// <summary>All settings. The id of each is the name of its property in <see cref="Settings"/>.</summary>
    public static OrderedDictionary<string, ISettingsProperty> Sources { get; } = new()
    {
        [nameof(Settings.ScreenDPIPref)] = Item("settings/text_size", Choices.TextSize, DPISettings.GetDPIIndexForRadioButton, DPISettings.SetScreenDPIFromPreset),
        [nameof(Settings.LengthUnit)] = Item("settings/depth_units", Choices.DepthUnits, () => (int)Settings.LengthUnit, Settings.SetLengthUnits),
        [nameof(Settings.TemperatureUnit)] = Item("dive_stats/temperature_units", Choices.TemperatureUnits, () => (int)Settings.TemperatureUnit, Settings.SetTemperatureUnit),
        [nameof(Settings.TankUnit)] = Item("dive_computer/pressure_units", Choices.PressureUnits, () => (int)Settings.TankUnit, Settings.SetTankUnits),
        [nameof(Settings.DateFormat)] = Item("settings/date_format", Choices.DateFormat, () => (int)Settings.DateFormat, Settings.SetDateUnits),
        [nameof(Settings.TimeFormat)] = Item("settings/time_format", Choices.TimeFormat, () => (int)Settings.TimeFormat, Settings.SetTimeFormat),
        [nameof(Settings.GraphGridStyleState)] = Item(
            "settings/graph_grid_style", Choices.HiddenVisible, () => Settings.GraphGridStyleState, value => Settings.GraphGridStyleState = value),
        [nameof(Settings.AutoUpdateTimeEnabled)] = Item(
            "settings/auto_update_dc_time", Choices.EnableDisable, () => Settings.AutoUpdateTimeEnabled ? 1 : 0, value => Settings.AutoUpdateTimeEnabled = value == 1),
        [nameof(Settings.IsAutoSyncEnabled)] = Item("settings/auto_sync_enable", Choices.EnableDisable, () => MachinePorts.OpenAccount.SyncsItself ? 1 : 0, SetAutoSync),
        [nameof(Settings.BluetoothUiMode)] = Item("dc_bt/bluetooth_options", Choices.BluetoothMode, GetBluetoothMode, SetBluetoothMode),
        [nameof(Settings.BluetoothScanPriority)] = Item(
            "dc_bt/bluetooth_scan_priority", Choices.BluetoothScanPriority, () => Settings.BluetoothScanPriority, value => Settings.BluetoothScanPriority = value),
        [nameof(Settings.AutoSaveNoteIntervalIndex)] = Item(
            "settings/auto_save_note", Choices.AutoSaveNoteDelayData, () => Settings.AutoSaveNoteIntervalIndex, value => Settings.AutoSaveNoteIntervalIndex = value),
        [nameof(Settings.AutoSyncLocalChangeDelayIndex)] = Item(
            "settings/auto_sync_delay", Choices.AutoSyncLocalChangeDelayData, () => Settings.AutoSyncLocalChangeDelayIndex, value => Settings.AutoSyncLocalChangeDelayIndex = value),
        [nameof(Settings.AutoSyncMiniStatusVisible)] = Item(
            "settings/auto_sync_mini_status_visible", Choices.HiddenVisible, () => Settings.AutoSyncMiniStatusVisible, value => Settings.AutoSyncMiniStatusVisible = value),
        [nameof(Settings.ToastEnabledState)] = Item("settings/show_toast", Choices.EnableDisable, () => Settings.ToastEnabledState, value => Settings.ToastEnabledState = value),
        [nameof(Settings.MobileDeviceOrientation)] = Item(
            "os/mobile_device_orientation",
            Choices.MobileOrientationMapping,
            () => Choices.MobileOrientationMapping.IndexOf(Settings.MobileDeviceOrientation),
            value => Settings.MobileDeviceOrientation = (int)Choices.MobileOrientationMapping.TimeSecondsFromIndex(value)),
        [nameof(Settings.DisplayLanguage)] = new DisplayLanguageSetting(),
        [nameof(Settings.VolumeUnit)] = Item("dive_stats/volume_units", Choices.VolumeUnits, () => Settings.VolumeUnit, Settings.SetVolumeUnits),
        [nameof(Settings.WeightUnit)] = Item("dive_stats/weight_units", Choices.WeightUnits, () => Settings.WeightUnit, Settings.SetWeightUnits),
        [nameof(Settings.DiveComputerAutoDownloadDefault)] = Item(
            "dc_bt/auto_log_download", Choices.OnOff, () => Settings.DiveComputerAutoDownloadDefault, value => Settings.DiveComputerAutoDownloadDefault = value),
    };

    /// <summary>Whoever asks for a setting gets the same object. Fails for an id that is not in the catalogue.</summary>
    public static ISettingsProperty GetSource(string id) => Sources[id];

    /// <summary>
    /// Passes no naming function, so the item names a value by its position. With two choices, 1
    /// gives the second, -1 gives the first and 5 gives "ERROR_5_2".
    /// </summary>
    private static SettingUiInterfaceLayerItem Item(string title, IReadOnlyList<string> choices, Func<int> get, Action<int> set) => new(title, choices, get, set);

    /// <summary>
    /// Chosen when the choices are a TimeSelectionMapping. Its display list is asked for once, when
    /// the entry is made, while SelectedName is called with the current value at each reading of
    /// the name. Should that give null, the item falls back to the choice at the value's position.
    /// </summary>
    private static SettingUiInterfaceLayerItem Item(string title, TimeSelectionMapping choices, Func<int> get, Action<int> set)
        => new(title, choices.DisplayList(), get, set, choices.SelectedName);

    /// <summary>
    /// Keeps the choice in the open account instead of a preference. The port is looked up at each
    /// call, so the entry also works with an account port installed after the catalogue was built.
    /// Only 1 switches syncing on; any other value switches it off.
    /// </summary>
    private static void SetAutoSync(int value)
    {
        MachinePorts.OpenAccount.SyncsItself = value == 1;
        // Must come after the assignment, so that whatever responds to the change reads the new
        // state.
        Settings.ForceSettingsChanged();
    }

    /// <summary>Where only the windows for older dive computers work, they are the only choice, and still stored as 1.</summary>
    private static int GetBluetoothMode() => Choices.BluetoothMode.Count == 1 ? 0 : Settings.BluetoothUiMode;

    /// <summary>
    /// The counterpart of GetBluetoothMode, which shows position 0 when there is a single choice.
    /// Choosing that 0 must be stored as 1, so the position can't be passed on as it is; with two
    /// or more choices it is stored unchanged. Both methods have to test the same count, or the
    /// position shown and the mode stored would drift apart.
    /// </summary>
    private static void SetBluetoothMode(int value) => Settings.BluetoothUiMode = Choices.BluetoothMode.Count == 1 ? 1 : value;
}
