namespace Corvane.Dives;

/// <summary>Dive modes of a header, circuit modes of a sample, their names, and how the one follows from the other.</summary>
public static class DiveLogModeUtils
{
    public const int MODE_UNKNOWN = -1;
    public const int MODE_CC_BO_1 = 0;
    public const int MODE_OC_TEC = 1;
    public const int MODE_GUAGE = 2;
    public const int MODE_PPO2_DISPLAY = 3;
    public const int MODE_SC_BO = 4;
    public const int MODE_CC_BO_2 = 5;
    public const int MODE_OC_REC = 6;
    public const int MODE_FREEDIVE = 7;
    public const int MODE_AVELO = 12;

    public const int SAMPLE_MODE_OC_BO = 0;
    public const int SAMPLE_MODE_CC_BO = 1;
    public const int SAMPLE_MODE_SC_BO = 2;

    public const int OC_REC_SUBMODE_GAS_NX = 0;
    public const int OC_REC_SUBMODE_AIR = 1;
    public const int OC_REC_SUBMODE_NITROX = 2;
    public const int OC_REC_SUBMODE_OC_REC = 3;

    public const string MODE_NAME_OC_BO = "OC/BO";
    public const string MODE_NAME_CC_BO = "CC/BO";
    public const string MODE_NAME_OC_TEC = "OC Tec";
    public const string MODE_NAME_GUAGE = "Gauge";
    public const string MODE_NAME_PPO2_DISPLAY = "PPO2 Display";
    public const string MODE_NAME_SC_BO = "SC/BO";
    public const string MODE_NAME_OC_REC = "OC Rec";
    public const string MODE_NAME_FREEDIVE = "Free Dive";
    public const string MODE_NAME_AVELO = "Avelo";
    public const string MODE_NAME_NONE = "None";
    public const string OC_REC_SUBMODE_NAME_GAS_NX = "3 Gas Nx";
    public const string OC_REC_SUBMODE_NAME_AIR = "Air";
    public const string OC_REC_SUBMODE_NAME_NITROX = "Nitrox";
    public const string OC_REC_SUBMODE_NAME_OC_REC = "OC Rec";

    public static string GetModeName(int mode, int ocRecSubmode, int logVersion) => mode switch
    {
        MODE_CC_BO_1 or MODE_CC_BO_2 => MODE_NAME_CC_BO,
        MODE_OC_TEC => MODE_NAME_OC_TEC,
        MODE_GUAGE => MODE_NAME_GUAGE,
        MODE_PPO2_DISPLAY => MODE_NAME_PPO2_DISPLAY,
        MODE_SC_BO => MODE_NAME_SC_BO,
        MODE_OC_REC => ConcatOcRecFullName(ocRecSubmode, logVersion),
        MODE_FREEDIVE => MODE_NAME_FREEDIVE,
        MODE_AVELO => MODE_NAME_AVELO,
        _ => MODE_NAME_NONE,
    };

    public static string ConcatOcRecFullName(int ocRecSubmode, int logVersion)
        => logVersion < DiveLogHeader.MINIMUM_LOG_VERSION_TO_SUPPORT_OC_REC_SUBTYPE ? MODE_NAME_OC_REC : GetOCRecSubModeName(ocRecSubmode);

    public static string GetOCRecSubModeName(int ocRecSubMode) => ocRecSubMode switch
    {
        OC_REC_SUBMODE_GAS_NX => OC_REC_SUBMODE_NAME_GAS_NX,
        OC_REC_SUBMODE_AIR => OC_REC_SUBMODE_NAME_AIR,
        OC_REC_SUBMODE_NITROX => OC_REC_SUBMODE_NAME_NITROX,
        _ => OC_REC_SUBMODE_NAME_OC_REC,
    };

    public static string GetCircuitModeName(int recordMode) => recordMode switch
    {
        SAMPLE_MODE_OC_BO => MODE_NAME_OC_BO,
        SAMPLE_MODE_CC_BO => MODE_NAME_CC_BO,
        SAMPLE_MODE_SC_BO => MODE_NAME_SC_BO,
        _ => "Unknown",
    };

    public static bool IsOpenCircuit(int circuitMode, int circuitSwitchType) => circuitMode == 1;

    /// <summary>The partner's system is always open circuit, though its records don't say so.</summary>
    public static bool IsOpenCircuit(DiveLog dive, int circuitMode, int circuitSwitchType) => IsAveloDive(dive) || IsOpenCircuit(circuitMode, circuitSwitchType);

    /// <summary>A sample's mode from its circuit bits.</summary>
    public static int GetDiveModeValueFromCircuitSetting(int circuitMode, int circuitSwitchType)
        => circuitMode == 1 ? SAMPLE_MODE_OC_BO : circuitSwitchType == 1 ? SAMPLE_MODE_SC_BO : SAMPLE_MODE_CC_BO;

    /// <summary>What was breathed from, such as "CC/BO".</summary>
    public static string GetCircuitModeName(DiveLog dive, int circuitMode, int circuitSwitchType)
        => GetCircuitModeName(IsOpenCircuit(dive, circuitMode, circuitSwitchType) ? SAMPLE_MODE_OC_BO : GetDiveModeValueFromCircuitSetting(circuitMode, circuitSwitchType));

    /// <summary>The dive mode that a sample's mode stands for.</summary>
    public static int HeaderModeFromDiveLogRecordMode(int circuitMode) => circuitMode switch
    {
        SAMPLE_MODE_OC_BO => MODE_OC_TEC,
        SAMPLE_MODE_CC_BO => MODE_CC_BO_2,
        SAMPLE_MODE_SC_BO => MODE_SC_BO,
        _ => MODE_UNKNOWN,
    };

    /// <summary>
    /// The mode to show for a dive: the circuit that was breathed counts more than the one that was set. A dive with a
    /// rebreather that was spent on open circuit is an open-circuit dive.
    /// </summary>
    public static int GetDisplayMode(int headerMode, IReadOnlyList<DiveLogSample> samples)
    {
        if (headerMode is not (MODE_UNKNOWN or MODE_CC_BO_1 or MODE_OC_TEC or MODE_SC_BO or MODE_CC_BO_2)) return headerMode;
        var shown = headerMode;
        foreach (var sample in samples.Where(sample => sample.RawBytes is null))
        {
            shown = HeaderModeFromDiveLogRecordMode(GetDiveModeValueFromCircuitSetting(sample.CircuitMode, sample.CircuitSwitchType));
            if (shown != MODE_OC_TEC) break;
        }

        return shown;
    }

    /// <summary>The dive mode of a memory image's sample: unlike elsewhere, the switch type counts before the circuit mode.</summary>
    public static int GetBrennicStyleDiveMode(int circuitMode, int circuitSwitchType)
        => circuitSwitchType == 1 ? MODE_SC_BO : circuitMode == 1 ? MODE_OC_TEC : MODE_CC_BO_2;

    public static bool IsAveloDive(DiveLog? diveLog) => diveLog?.DiveLogHeader is { Mode: MODE_AVELO };
}
