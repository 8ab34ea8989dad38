/*
 * Holds the enums, preference keys and unit labels that the settings share, without any state of
 * its own. The settings catalogue casts several of these enums to int and uses the number as a
 * position in a list of choices, so their values must keep to the order of those lists. The label
 * methods fall back to one unit for a value they don't know, while ToTemperatureUnits throws.
 */
namespace Corvane.Foundation;

/// <summary>The vocabulary of the diver's settings: units, sort orders and the keys they are stored under.</summary>
public static class SettingDefinitions
{
    public enum LengthUnits
    {
        Metric = 0,
        Imperial = 1,
    }

    public enum TemperatureUnits
    {
        Celcius = 0,
        Fahrenheit = 1,
    }

    /// <summary>
    /// PSI comes first here, whereas LengthUnits begins with the metric unit. A position in one
    /// enum therefore says nothing about the same position in the other.
    /// </summary>
    public enum TankUnits
    {
        PSI = 0,
        Bar = 1,
    }

    /// <summary>
    /// The letters give the order of year, month and day: the 5th of March is 03-05 at the end of
    /// YMD, but begins with 05 in DMY and with 03 in MDY.
    /// </summary>
    public enum DateTimeUnits
    {
        YMD = 0,
        DMY = 1,
        MDY = 2,
    }

    public enum TimeUnits
    {
        AMPM = 0,
        HRS24 = 1,
    }

    /// <summary>The order of the dive list. Stored by member name; odd values run backwards.</summary>
    public enum SORT_SETTINGS
    {
        /// <summary>
        /// Members come in pairs, the ascending one even and the descending one right after it, as
        /// in Date_ASC = 2 and Date_DESC = 3. A new order needs both to keep that rule, and
        /// renaming a member makes the name already stored unknown.
        /// </summary>
        Number_ASC = 0,
        Number_DESC = 1,
        Date_ASC = 2,
        Date_DESC = 3,
        DiveLength_ASC = 4,
        DiveLength_DESC = 5,
        Depth_ASC = 6,
        Depth_DESC = 7,
        Location_ASC = 8,
        Location_DESC = 9,
        Site_ASC = 10,
        Site_DESC = 11,
        DiveComputer_ASC = 12,
        DiveComputer_DESC = 13,
        Model_ASC = 14,
        Model_DESC = 15,
        DiveType_ASC = 16,
        DiveType_DESC = 17,
    }

    public const string METERS = "m";
    public const string FEET = "ft";

    public const string RECORDS_LIST_VERSION = "4";

    /// <summary>
    /// A stored value is found only under the exact text of its key, which need not resemble the
    /// constant's name. Changing a text makes the value kept under the old one count as missing.
    /// </summary>
    public const string DEPTH_UNITS_KEY = "LengthUnits";
    public const string TEMPERATURE_UNITS_KEY = "TemperatureUnits";
    public const string TANK_UNITS_KEY = "TankUnits";
    public const string DATE_UNITS_KEY = "DateFormat";
    public const string TIME_UNITS_KEY = "TimeFormat";
    public const string VOLUME_UNITS_KEY = "VolumeFormat";
    public const string WEIGHT_UNITS_KEY = "WeightFormat";
    public const string SORT_SETTING_KEY = "SortSetting";
    public const string DEVICE_UNIQUE_ID_KEY = "DeviceUniqueIdentifier";
    public const string DIVE_COMPUTER_KEY = "DC";
    public const string AUTO_TIME_ENABLED = "AutoTimeEnabled";
    public const string HIDDEN_TEST_DIVES = "PREF_SHOW_TEST_DIVES";
    public const string PREF_GRID_LINE_STYLE = "PrefGridLineStyle";
    public const string PREF_AutoSyncLocalChangeDelayIndex = "AutoSyncLocalChangeDelayIndex";
    public const string PREF_AutoSaveNoteChangeDelayIndex = "AutoSaveNoteChangeDelayIndex";
    public const string PREF_AutoSyncMiniStatusVisibleIndex = "AutoSyncMiniStatusVisibleIndex";
    public const string PREF_ToastEnabledState = "ToastEnabledState";
    public const string PREF_BluetoothUiSelectionIndex = "BluetoothUiSelectionIndex";
    public const string PREF_MobileDeviceOrientation = "MobileDeviceOrientation";
    public const string PREF_BluetoothScanPriority = "PREF_BluetoothScanPriority";
    public const string PREF_DefaultAutoDiveLogDownload = "DefaultAutoDiveLogDownload";
    public const string PREF_DisplayLanguage = "DisplayLanguage";

    /// <summary>
    /// A value other than PSI, even one outside the enum, is labelled Bar.
    /// </summary>
    public static string FriendlyTankUnit(TankUnits unit) => unit == TankUnits.PSI ? "PSI" : "Bar";

    /// <summary>
    /// Falls back to metres in the same way when the unit is not Imperial.
    /// </summary>
    public static string FriendlyLengthUnit(LengthUnits unit) => unit == LengthUnits.Imperial ? FEET : METERS;

    /// <remarks>The ring is the ordinal indicator U+00BA, which stored texts and exports hold, not the degree sign.</remarks>
    public static string FriendlyTemperatureUnit(TemperatureUnits unit) => unit == TemperatureUnits.Celcius ? "\u00BAC" : "\u00BAF";

    /// <summary>The temperature unit that a dive computer records beside <paramref name="lengthUnits"/>.</summary>
    public static TemperatureUnits ToTemperatureUnits(LengthUnits lengthUnits) => lengthUnits switch
    {
        LengthUnits.Metric => TemperatureUnits.Celcius,
        LengthUnits.Imperial => TemperatureUnits.Fahrenheit,
        _ => throw new ArgumentOutOfRangeException($"Length Units [{lengthUnits}] Not Supported"),
    };
}
