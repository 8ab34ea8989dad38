using static Corvane.Foundation.SettingDefinitions;

namespace Corvane.Foundation;

/// <summary>
/// The diver's preferences for the whole application and the id of this installation. Choices are kept as their
/// position in the lists of <see cref="SettingsSelectionDisplayInformation"/>.
/// </summary>
public static class Settings
{
    /// <summary>The reasons for which the screen stays awake.</summary>
    internal static readonly HashSet<object> AwakeFor = [];

    private static readonly Lock DeviceIdGate = new();
    private static readonly string[] UnitKeys = [DEPTH_UNITS_KEY, TEMPERATURE_UNITS_KEY, TANK_UNITS_KEY, VOLUME_UNITS_KEY, WEIGHT_UNITS_KEY];
    private static readonly AsyncLocal<Dictionary<string, int>?> KeptUnits = new();
    private static string _deviceId = "";

    /// <summary>The diver has changed a unit, a format or a look, so screens must show their content anew.</summary>
    public static event Action? SettingsChanged;

    public static event Action<int>? blueToothModeChange;
    public static event Action<int>? blueToothScanPriorityChange;
    public static event Action<int>? deviceOrientationChanged;
    public static event Action? displayLanguageChanged;
    public static event Action<int>? defaultAutoDiveLogDownloadChanged;

    /// <summary>An account's stored dives are being brought to the present form; nothing syncs meanwhile.</summary>
    public static bool IsMigrating { get; set; }

    public static bool IsAutoSyncEnabled => !IsMigrating && MachinePorts.OpenAccount.SyncsItself;

    public static bool DebugMode { get; set; }

    public static LengthUnits LengthUnit => (LengthUnits)StoredUnit(DEPTH_UNITS_KEY);

    public static TemperatureUnits TemperatureUnit => (TemperatureUnits)StoredUnit(TEMPERATURE_UNITS_KEY);

    public static TankUnits TankUnit => (TankUnits)StoredUnit(TANK_UNITS_KEY);

    /// <summary>0 litres, 1 cubic feet.</summary>
    public static int VolumeUnit => StoredUnit(VOLUME_UNITS_KEY);

    /// <summary>0 kilograms, 1 pounds.</summary>
    public static int WeightUnit => StoredUnit(WEIGHT_UNITS_KEY);

    public static DateTimeUnits DateFormat => (DateTimeUnits)Preferences.GetInt(DATE_UNITS_KEY);

    public static TimeUnits TimeFormat => (TimeUnits)Preferences.GetInt(TIME_UNITS_KEY);

    /// <summary>Sets a dive computer's clock when it connects. Only the exact text "False" turns it off.</summary>
    public static bool AutoUpdateTimeEnabled
    {
        get => Preferences.GetText(AUTO_TIME_ENABLED) != "False";
        set => Preferences.SetText(AUTO_TIME_ENABLED, value ? "True" : "False");
    }

    public static SORT_SETTINGS sortSetting
    {
        get
        {
            var name = Preferences.GetText(SORT_SETTING_KEY);
            return Enum.GetValues<SORT_SETTINGS>().FirstOrDefault(order => order.ToString() == name, SORT_SETTINGS.Number_DESC);
        }
        set => Preferences.SetText(SORT_SETTING_KEY, value.ToString());
    }

    public static int GraphGridStyleState
    {
        get => Preferences.GetInt(PREF_GRID_LINE_STYLE);
        set => StoreAndTell(PREF_GRID_LINE_STYLE, value);
    }

    /// <summary>0: the dive computer window; 1: the windows for older dive computers.</summary>
    public static int BluetoothUiMode
    {
        get => Preferences.GetInt(PREF_BluetoothUiSelectionIndex, DefaultBluetoothMode);
        set
        {
            StoreAndTell(PREF_BluetoothUiSelectionIndex, value);
            blueToothModeChange.Raise(value);
        }
    }

    public static bool UsesOlderBluetoothWindows => BluetoothUiMode != 0;

    /// <summary>0: classic Bluetooth first; 1: Bluetooth Low Energy first.</summary>
    public static int BluetoothScanPriority
    {
        get => Preferences.GetInt(PREF_BluetoothScanPriority);
        set
        {
            StoreAndTell(PREF_BluetoothScanPriority, value);
            blueToothScanPriorityChange.Raise(value);
        }
    }

    public static int AutoSyncLocalChangeDelayIndex
    {
        get => Preferences.GetInt(PREF_AutoSyncLocalChangeDelayIndex);
        set => StoreAndTell(PREF_AutoSyncLocalChangeDelayIndex, value);
    }

    public static int AutoSaveNoteIntervalIndex
    {
        get => Preferences.GetInt(PREF_AutoSaveNoteChangeDelayIndex);
        set => StoreAndTell(PREF_AutoSaveNoteChangeDelayIndex, value);
    }

    public static int AutoSyncMiniStatusVisible
    {
        get => Preferences.GetInt(PREF_AutoSyncMiniStatusVisibleIndex, 1);
        set => StoreAndTell(PREF_AutoSyncMiniStatusVisibleIndex, value);
    }

    public static int ToastEnabledState
    {
        get => Preferences.GetInt(PREF_ToastEnabledState, 1);
        set => Preferences.SetInt(PREF_ToastEnabledState, value);
    }

    /// <summary>1 portrait, 3 landscape left, 4 landscape right.</summary>
    public static int MobileDeviceOrientation
    {
        get => Preferences.GetInt(PREF_MobileDeviceOrientation, 1);
        set
        {
            Preferences.SetInt(PREF_MobileDeviceOrientation, value);
            deviceOrientationChanged.Raise(value);
        }
    }

    /// <summary>1: new dives are downloaded as soon as a dive computer connects.</summary>
    public static int DiveComputerAutoDownloadDefault
    {
        get => Preferences.GetInt(PREF_DefaultAutoDiveLogDownload);
        set
        {
            Preferences.SetInt(PREF_DefaultAutoDiveLogDownload, value);
            defaultAutoDiveLogDownloadChanged.Raise(value);
        }
    }

    public static string DisplayLanguage
    {
        get => LocalizeHelper.CurrentLanguage;
        set
        {
            LocalizeHelper.CurrentLanguage = value;
            displayLanguageChanged.Raise();
        }
    }

    public static float ScreenDPIPref => DPISettings.ScreenDPIPref;

    /// <summary>The id of this installation, made once, whichever thread asks first.</summary>
    public static string DeviceUniqueIdentifier
    {
        get
        {
            lock (DeviceIdGate)
            {
                if (_deviceId.Length == 0) ReadOrMakeDeviceId();
                return _deviceId;
            }
        }
    }

    /// <summary>macOS before 10.15 can talk to dive computers only through the older windows.</summary>
    public static int DefaultBluetoothMode => OperatingSystem.IsMacOS() && !IsMacOSVersionSupported(10, 15) ? 1 : 0;

    /// <summary>False on other systems.</summary>
    public static bool IsMacOSVersionSupported(int major, int minor, int build = 0) => OperatingSystem.IsMacOSVersionAtLeast(major, minor, build);

    /// <summary>Takes up the opened <see cref="Preferences"/> when the application starts.</summary>
    public static void Initialize()
    {
        lock (DeviceIdGate) ReadOrMakeDeviceId();
        DPISettings.InitializeDPI();
    }

    public static void SetLengthUnits(int unit) => StoreAndTellChange(DEPTH_UNITS_KEY, unit, (int)LengthUnit);

    public static void SetTemperatureUnit(int unit) => StoreAndTellChange(TEMPERATURE_UNITS_KEY, unit, (int)TemperatureUnit);

    public static void SetTankUnits(int unit) => StoreAndTellChange(TANK_UNITS_KEY, unit, (int)TankUnit);

    public static void SetVolumeUnits(int unit) => StoreAndTellChange(VOLUME_UNITS_KEY, unit, VolumeUnit);

    public static void SetWeightUnits(int unit) => StoreAndTellChange(WEIGHT_UNITS_KEY, unit, WeightUnit);

    public static void SetDateUnits(int format) => StoreAndTellChange(DATE_UNITS_KEY, format, (int)DateFormat);

    public static void SetTimeFormat(int format) => StoreAndTellChange(TIME_UNITS_KEY, format, (int)TimeFormat);

    /// <summary>
    /// For the rest of the async method that calls it, and for all that it starts, units stay as they are now: what takes
    /// long and is read as one, such as a printed file, has the same units from beginning to end.
    /// </summary>
    public static void KeepUnits() => KeptUnits.Value = UnitKeys.ToDictionary(key => key, StoredUnit);

    /// <summary>For a change outside the settings that every screen must redraw for.</summary>
    public static void ForceSettingsChanged() => SettingsChanged.Raise();

    /// <param name="reason">The screen stays awake until <see cref="AllowScreenDim"/> was called for each reason.</param>
    public static void RestrictScreenDim(object reason)
    {
        lock (AwakeFor)
        {
            if (AwakeFor.Add(reason)) MachinePorts.ScreenAwake.KeepAwake();
        }
    }

    public static void AllowScreenDim(object reason)
    {
        lock (AwakeFor)
        {
            if (AwakeFor.Remove(reason) && AwakeFor.Count == 0) MachinePorts.ScreenAwake.AllowSleep();
        }
    }

    /// <summary>The temperature unit that belongs to a dive's depth unit, 0 metric or 1 imperial.</summary>
    public static TemperatureUnits ToTemperatureUnits(int lengthUnits) => SettingDefinitions.ToTemperatureUnits((LengthUnits)lengthUnits);

    /// <summary>Forgets every listener, and whoever keeps the screen awake.</summary>
    public static void Dispose()
    {
        lock (AwakeFor) AwakeFor.Clear();
        SettingsChanged = null;
        blueToothModeChange = null;
        blueToothScanPriorityChange = null;
        deviceOrientationChanged = null;
        displayLanguageChanged = null;
        defaultAutoDiveLogDownloadChanged = null;
    }

    /// <summary>Every stored number but 0 means the second unit.</summary>
    private static int StoredUnit(string key) => KeptUnits.Value is { } kept ? kept[key] : Preferences.GetInt(key) == 0 ? 0 : 1;

    private static void StoreAndTell(string key, int value)
    {
        Preferences.SetInt(key, value);
        SettingsChanged.Raise();
    }

    private static void StoreAndTellChange(string key, int value, int shown)
    {
        Preferences.SetInt(key, value);
        if (value != shown) SettingsChanged.Raise();
    }

    private static void ReadOrMakeDeviceId()
    {
        _deviceId = Preferences.GetText(DEVICE_UNIQUE_ID_KEY);
        if (_deviceId.Length > 0) return;
        _deviceId = Guid.NewGuid().ToString();
        Preferences.SetText(DEVICE_UNIQUE_ID_KEY, _deviceId);
    }
}
