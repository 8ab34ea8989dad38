namespace Corvane.Foundation;

/// <summary>The ids by which screens ask for a setting: the names of the properties of <see cref="Settings"/>.</summary>
public static class SettingsConstIds
{
    public const string None = "None";
    public const string ScreenDPIPref = nameof(Settings.ScreenDPIPref);
    public const string TemperatureUnit = nameof(Settings.TemperatureUnit);
    public const string DepthUnits = nameof(Settings.LengthUnit);
    public const string TimeFormat = nameof(Settings.TimeFormat);
    public const string DatePreference = nameof(Settings.DateFormat);
    public const string GraphGridStyle = nameof(Settings.GraphGridStyleState);
    public const string AutoUpdateDiveComputerTime = nameof(Settings.AutoUpdateTimeEnabled);
    public const string TankUnit = nameof(Settings.TankUnit);
    public const string IsAutoSyncEnabled = nameof(Settings.IsAutoSyncEnabled);
    public const string BluetoothUiMode = nameof(Settings.BluetoothUiMode);
    public const string AutoSyncLocalChangeDelay = nameof(Settings.AutoSyncLocalChangeDelayIndex);
    public const string AutoSaveNoteInterval = nameof(Settings.AutoSaveNoteIntervalIndex);
    public const string AutoSyncMiniStatusVisible = nameof(Settings.AutoSyncMiniStatusVisible);
    public const string ToastEnabledState = nameof(Settings.ToastEnabledState);
    public const string DisplayLanguage = nameof(Settings.DisplayLanguage);
    public const string BluetoothTechStack = "BluetoothTechStack";
    public const string BluetoothScanPriority = nameof(Settings.BluetoothScanPriority);
    public const string MobileDeviceOrientation = nameof(Settings.MobileDeviceOrientation);
    public const string VolumeUnits = nameof(Settings.VolumeUnit);
    public const string WeightUnits = nameof(Settings.WeightUnit);
    public const string DiveComputerAutoDownloadDefault = nameof(Settings.DiveComputerAutoDownloadDefault);
}
