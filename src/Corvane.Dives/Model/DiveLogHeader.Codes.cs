/*
 * Gives names to the numbers that stand for units, decompression models, languages and other
 * settings of a dive. The log readers compare and store them as plain integers:
 * MemoryImageLayout.ReadOpeningBlock checks a byte of the log against the imperial depth code, so
 * a changed value would misread recorded dives.
 */
namespace Corvane.Dives;

public sealed partial class DiveLogHeader
{
    /// <summary>
    /// The opening block holds no temperature unit of its own, so ReadOpeningBlock derives it from
    /// the depth unit: byte 1 gives 3, and any other byte gives 2.
    /// </summary>
    public const int TEMP_UNITS_CELSIUS = 2;
    public const int TEMP_UNITS_FAHRENHEIT = 3;
    public const string TEMP_NAME_CELSIUS = "Celsius";
    public const string TEMP_NAME_FAHRENHEIT = "Fahrenheit";

    /// <summary>
    /// Lies outside what ReadOpeningBlock can store, as it copies an unsigned byte, 0 to 255.
    /// </summary>
    public const int DEPTH_UNITS_UNKNOWN = -1;
    public const int DEPTH_UNITS_METRIC = 0;
    public const int DEPTH_UNITS_IMPERIAL = 1;
    public const int DEPTH_UNITS_MILLIBARS = 2;

    public const int DECO_MODEL_GF = 0;
    public const int DECO_MODEL_VPMB = 1;
    public const int DECO_MODEL_VPMB_GFS = 2;
    public const int DECO_MODEL_DCIEM = 3;

    public const int MINIMUM_DB_TO_SUPPORT_LANGUAGE = 6;
    public const int MINIMUM_DB_TO_SUPPORT_OEM = 6;
    public const int MINIMUM_LOG_VERSION_TO_SUPPORT_LANGUAGE = 10;
    public const int MINIMUM_LOG_VERSION_TO_SUPPORT_OEM = 10;
    public const int MINIMUM_LOG_VERSION_TO_SUPPORT_OC_REC_SUBTYPE = 12;

    public const int LANG_ENGLISH = 0;
    public const int LANG_CHINESE = 1;
    public const int LANG_JAPANESE = 2;
    public const int LANG_KOREAN = 3;
    public const int LANG_RUSSIAN = 4;
    public const int LANG_FRENCH = 5;
    public const int LANG_GERMAN = 6;
    public const int LANG_SPANISH = 7;
    public const int LANG_ITALIAN = 8;
    public const int LANG_TRADITIONAL_CHINESE = 9;
    public const int LANG_PORTUGUESE = 10;
    public const int LANG_POLISH = 11;

    public const int OEM_CVI = 0;
    public const int OEM_TITAN = 1;
    public const int OEM_ISC = 2;
    public const int OEM_AURORA = 3;
    public const int OEM_REVO = 4;
    public const int OEM_JJ = 5;
    public const int OEM_NARKED = 6;
    public const int OEM_KISS = 7;
    public const int OEM_DIVEX = 8;
    public const int OEM_HOLLIS = 9;
    public const int OEM_SF2 = 10;
    public const int OEM_DIVE_RITE = 11;
    public const int OEM_HALCYON = 12;
    public const int OEM_IQSUB = 13;
    public const int OEM_TRITON = 14;
    public const int OEM_SHARK = 15;
    public const int OEM_JFD = 16;
    public const int OEM_MSI = 17;
    public const int OEM_MURO = 18;
    public const int OEM_TREB = 19;

    public const int AI_MODE_NOT_USED = 0;
    public const int AI_MODE_T1 = 1;
    public const int AI_MODE_T2 = 2;
    /// <summary>
    /// The sum of the codes for T1 and T2, 1 + 2.
    /// </summary>
    public const int AI_MODE_T1_AND_T2 = 3;
    public const int AI_MODE_HIGH_PRESSURE_VALUE = 4;
    public const int MODE_AI_OFF = 0;
    public const int MODE_AI_HIGHPRESSURE = 4;
    public const int MODE_AI_ENABLED = 5;

    /// <summary>
    /// Each tank has its own bit, so tank 3 is 4 and not 3, and a sum stays unambiguous: 5 can only
    /// be tanks 1 and 3.
    /// </summary>
    public const int GTR_OFF = 0;
    public const int GTR_TANK_1 = 1;
    public const int GTR_TANK_2 = 2;
    public const int GTR_TANK_3 = 4;
    public const int GTR_TANK_4 = 8;
}
