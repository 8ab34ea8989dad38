/*
 * Holds the field names that printing templates use, as constants, and collects them by reflection
 * into FieldKeys. The list is made once, when the class is initialised, and covers public
 * constants of the whole partial class whose identifier begins with FIELD_. A new field therefore
 * joins it by its prefix alone, but has to be a string, or the cast fails and the class cannot
 * initialise. Sorting by metadata token gives the order of declaration, which GetFields itself
 * doesn't promise, so moving a constant also moves its place in the report.
 */
using System.Reflection;

namespace Corvane.LogBook.Printing;

// The names of the fields. Divers have made templates with them: none ever changes.
internal static partial class DiveLogPrintingModelFactory
{
    /// <summary>
    /// Templates know the value, not the identifier. Values have to be unique across all groups and
    /// match in case, since DiveLogPrintingModel keeps its texts in a dictionary by field name.
    /// </summary>
    public const string FIELD_SUMMARY_DIVE_NUMBER = "dive_number";
    public const string FIELD_SUMMARY_DIVE_DATE = "date";
    public const string FIELD_SUMMARY_DIVE_TIME = "time";
    public const string FIELD_SUMMARY_DIVE_LOCATION = "location";
    public const string FIELD_SUMMARY_DIVE_SITE = "site";
    public const string FIELD_SUMMARY_DIVE_BUDDY = "buddy";
    /// <summary>
    /// One of five separate notes fields, one in each of the groups summary, gear, environment,
    /// gasses and problems; "dive_notes" further down combines them.
    /// </summary>
    public const string FIELD_SUMMARY_NOTES = "summary_notes";

    public const string FIELD_GEAR_APPARATUS = "apparatus";
    public const string FIELD_GEAR_DRESS = "dress";
    /// <summary>
    /// Has no tank number, unlike the "tank{0}" names below, so there is one such field for the
    /// dive.
    /// </summary>
    public const string FIELD_GEAR_GASSES_SIZE = "tank_size";
    public const string FIELD_GEAR_WEIGHT = "weight";
    public const string FIELD_GEAR_NOTES = "gear_notes";

    /// <summary>
    /// Temperatures put the qualifier first, as in "max_temp", while depths put it last, as in
    /// "depth_max".
    /// </summary>
    public const string FIELD_ENVIRONMENT_MIN_TEMP = "min_temp";
    public const string FIELD_ENVIRONMENT_MAX_TEMP = "max_temp";
    public const string FIELD_ENVIRONMENT_AVG_TEMP = "avg_temp";
    public const string FIELD_ENVIRONMENT_SURFACE_PRESSURE = "surface_pressure";
    public const string FIELD_ENVIRONMENT_AIR_TEMP = "air_temp";
    public const string FIELD_ENVIRONMENT_VISIBILITY = "visibility";
    public const string FIELD_ENVIRONMENT_WEATHER = "weather";
    public const string FIELD_ENVIRONMENT_PLATFORM = "platform";
    public const string FIELD_ENVIRONMENT_ENVIRONMENT = "environment";
    public const string FIELD_ENVIRONMENT_CONDITIONS = "conditions";
    public const string FIELD_ENVIRONMENT_NOTES = "environment_notes";

    // {0} is the number of the tank, 1 to 4.
    public const string FIELD_GASSES_START_PRESSURE_FORMAT = "tank{0}_start_pressure";
    /// <summary>
    /// Filled with 2, this gives "tank2_end_pressure". The four formats stand for 16 fields with
    /// four tanks, but appear in FieldKeys as four entries.
    /// </summary>
    public const string FIELD_GASSES_END_PRESSURE_FORMAT = "tank{0}_end_pressure";
    public const string FIELD_GASSES_AVERAGE_SAC_FORMAT = "tank{0}_average_sac";
    public const string FIELD_GASSES_NAME_FORMAT = "tank{0}_name";
    /// <summary>
    /// From here on the names have no placeholder again: these fields are for the whole dive, not
    /// for one tank.
    /// </summary>
    public const string FIELD_GASSES_OC_GASES = "oc_gases";
    public const string FIELD_GASSES_CC_GASES = "cc_gases";
    public const string FIELD_GASSES_NOTES = "gasses_notes";

    public const string FIELD_PROBLEMS_THERMAL_COMFORT = "thermal_comfort";
    public const string FIELD_PROBLEMS_WORKLOAD = "workload";
    public const string FIELD_PROBLEMS_PROBLEMS = "problems";
    public const string FIELD_PROBLEMS_EQUIPMENT_MALFUNCTION = "equipment_malfunction";
    public const string FIELD_PROBLEMS_ANY_SYMPTOMS = "any_symptoms";
    public const string FIELD_PROBLEMS_EXPOSURE_TO_ALTITUDE = "exposure_to_altitude";
    /// <summary>
    /// Singular "problem", although the group and the field "problems" are plural; a template has
    /// to spell it this way.
    /// </summary>
    public const string FIELD_PROBLEMS_NOTES = "problem_notes";

    /// <summary>
    /// The values carry no group name, so "model" here and "mode" below differ by a single letter.
    /// </summary>
    public const string FIELD_COMPUTER_MODEL = "model";
    public const string FIELD_COMPUTER_SERIAL_NUMBER = "serial_number";
    public const string FIELD_COMPUTER_FIRMWARE_VERSION = "firmware_version";
    public const string FIELD_COMPUTER_LOG_VERSION = "log_version";
    public const string FIELD_COMPUTER_BATTERY_TYPE = "battery_type";
    public const string FIELD_COMPUTER_BATTERY_V_START = "battery_v_start";
    public const string FIELD_COMPUTER_BATTERY_V_END = "battery_v_end";
    public const string FIELD_COMPUTER_MODE = "mode";
    public const string FIELD_COMPUTER_SAMPLE_RATE = "sample_rate";
    public const string FIELD_COMPUTER_RECORDED_UNITS = "recorded_units";
    public const string FIELD_COMPUTER_SALINITY_SETTINGS = "salinity_settings";
    public const string FIELD_COMPUTER_DECO_MODEL = "deco_model";
    public const string FIELD_COMPUTER_CONSERVATISM = "conservatism";
    public const string FIELD_COMPUTER_CNS_START = "cns_start";
    public const string FIELD_COMPUTER_CNS_END = "cns_end";
    public const string FIELD_COMPUTER_DAYLIGHT_SAVINGS = "daylight_savings";
    public const string FIELD_COMPUTER_TIMEZONE_OFFSET = "timezone_offset";
    public const string FIELD_COMPUTER_END_SURFACE_GF = "end_surface_gf";

    /// <summary>Only exists as a picture, in the field "dive_computer_image".</summary>
    public const string FIELD_COMPUTER_DIVE_COMPUTER = "dive_computer";

    /// <summary>
    /// Written without an underscore, unlike the other names of two words.
    /// </summary>
    public const string FIELD_BOTTOM_TIME = "bottomtime";
    public const string FIELD_DEPTH_AVERAGE = "depth_average";
    public const string FIELD_DEPTH_MAX = "depth_max";

    /// <summary>What the name of a picture's field ends in: "weather_image" shows the picture for the text of "weather".</summary>
    public const string FIELD_POSTFIX_IMAGE = "_image";

    /// <summary>All notes, one below the other.</summary>
    public const string FIELD_ALL_DIVE_NOTES = "dive_notes";

    /// <summary>
    /// All constants above, in their order and unfilled ("tank{0}_name"). The report of a print lists those that were not printed.
    /// </summary>
    public static IReadOnlyList<string> FieldKeys { get; } =
    [
        .. typeof(DiveLogPrintingModelFactory).GetFields(BindingFlags.Public | BindingFlags.Static)
            .Where(field => field.IsLiteral && field.Name.StartsWith("FIELD_", StringComparison.Ordinal))
            .OrderBy(field => field.MetadataToken)
            .Select(field => (string)field.GetRawConstantValue()!),
    ];
}
