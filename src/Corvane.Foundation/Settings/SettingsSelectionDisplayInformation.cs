namespace Corvane.Foundation;

/// <summary>The choices that the settings offer, as terms. <see cref="Settings"/> stores a choice as its position here.</summary>
public static class SettingsSelectionDisplayInformation
{
    public static IReadOnlyList<string> EnableDisable { get; } = ["common/disabled", "settings/enabled"];
    public static IReadOnlyList<string> OnOff { get; } = ["common/off", "common/on"];
    public static IReadOnlyList<string> HiddenVisible { get; } = ["settings/hidden", "settings/visible"];
    public static IReadOnlyList<string> TextSize { get; } = ["settings/auto", "settings/small", "settings/medium", "settings/large"];
    public static IReadOnlyList<string> TemperatureUnits { get; } = ["settings/celsius", "settings/fahrenheit"];
    public static IReadOnlyList<string> DepthUnits { get; } = ["settings/meters", "settings/feet"];
    public static IReadOnlyList<string> PressureUnits { get; } = ["dive_details/psi", "settings/bar"];
    public static IReadOnlyList<string> VolumeUnits { get; } = ["settings/metric", "settings/imperial"];
    public static IReadOnlyList<string> WeightUnits { get; } = ["settings/metric", "settings/imperial"];
    public static IReadOnlyList<string> DateFormat { get; } = ["settings/yyyy_mm_dd", "settings/dd_mm_yyyy", "settings/mm_dd_yyyy"];
    public static IReadOnlyList<string> TimeFormat { get; } = ["settings/twelve_hour", "settings/twenty_four_hour"];
    public static IReadOnlyList<string> BluetoothScanPriority { get; } = ["dc_bt/scan_priority_classic_desc", "dc_bt/scan_priority_le_desc"];

    /// <summary>macOS before 10.15 offers only the windows for older dive computers.</summary>
    public static IReadOnlyList<string> BluetoothMode => Settings.DefaultBluetoothMode == 0
        ? ["settings/bluetooth_mode_dive_computer", "settings/bluetooth_mode_legacy"]
        : ["settings/bluetooth_mode_legacy"];

    public static TimeSelectionMapping AutoSaveNoteDelayData { get; } = new(
        (5, "settings/five_seconds"),
        (10, "settings/ten_seconds"),
        (15, "settings/fifteen_seconds"),
        (30, "settings/thirty_seconds"),
        (60, "settings/one_minute"),
        (-1, "settings/never"));

    public static TimeSelectionMapping AutoSyncLocalChangeDelayData { get; } = new(
        (15, "settings/fifteen_seconds"),
        (30, "settings/thirty_seconds"),
        (60, "settings/one_minute"),
        (300, "settings/five_minutes"));

    /// <summary>The numbers are those of <see cref="Settings.MobileDeviceOrientation"/>.</summary>
    public static TimeSelectionMapping MobileOrientationMapping { get; } = new(
        (1, "settings/portrait"),
        (3, "settings/landscape_left"),
        (4, "settings/landscape_right"));
}
