/*
 * Decides for each series type whether a dive can have it. For one dive, GetValidityMap picks a
 * table by product and mode, AppendAveloFields then adds or overrides the Avelo entries, and
 * IsReadable finally switches off what can't be worked out without known units. Several dives go
 * through the same steps one by one before their maps are merged. The maps are changed in place on
 * the way, so each call must start from a dictionary of its own.
 */
using Corvane.Dives;
using static Corvane.Dives.DiveLogModeUtils;
using static Corvane.LogBook.Graph.GraphSeriesType;

namespace Corvane.LogBook.Graph;

/// <summary>Which series dives can have, from the dive computer, its mode and its settings. A type that is missing is not shown.</summary>
internal static class ValidSeriesMapRetriever
{
    /// <summary>
    /// Shared by all freedives, so it is handed out only as a copy; the later steps write into the
    /// map they get.
    /// </summary>
    private static IReadOnlyDictionary<GraphSeriesType, bool> FreeModeValidityMap { get; } = new Dictionary<GraphSeriesType, bool>
    {
        [Depth] = true,
        [Deco] = false,
        [Temperature] = true,
        [O2H2N2] = false,
        [Pressure] = false,
        [PressureRate] = false,
        [CCR] = false,
        [Sac] = false,
        [O2Sensor] = false,
        [Cns] = false,
        [GF99] = false,
        [Ascent] = true,
        [GasDensity] = false,
        [GasSwitches] = true,
        [Milestones] = true,
        [Events] = true,
        [NDL] = false,
    };

    /// <summary>
    /// An empty list goes to the merge and gives an empty map, which shows nothing.
    /// </summary>
    public static Dictionary<GraphSeriesType, bool> GetGraphValidityMap(IReadOnlyList<DiveLog> diveLogList)
        => diveLogList is [var dive] ? GetGraphValidityMapForSingleDive(dive) : GetMergedValidityMap(diveLogList);

    public static Dictionary<GraphSeriesType, bool> GetGraphValidityMapForSingleDive(DiveLog diveLog)
    {
        var header = diveLog.DiveLogHeader;
        var aiEnabled = DiveLogAIUtil.IsAIEnabled(diveLog);
        // A log without a final record counts as an unknown product, which is not among the three
        // that GetValidityMap names as old. Sac needs both the transmitters and the GTR check.
        var map = GetValidityMap(
            diveLog.FinalLog?.Product ?? FinalLog.UNKNOWN_PRODUCT,
            header.Oem,
            aiEnabled,
            header.DisplayMode,
            header.DecoModel,
            sacEnabled: aiEnabled && DiveLogGtrUtil.GtrEnabled(diveLog));
        AppendAveloFields(diveLog, map);
        // Runs last so that it covers the Avelo entries too, and can only turn true into false.
        // Overwriting the value of an existing key is allowed during the loop, but adding a key
        // here would throw.
        foreach (var type in map.Keys) map[type] &= IsReadable(diveLog, type);
        return map;
    }

    /// <summary>
    /// False for temperatures and what is worked out from depths, when the log doesn't tell their units. The profile still has a shape.
    /// </summary>
    public static bool IsReadable(DiveLog diveLog, GraphSeriesType seriesType) => seriesType switch
    {
        Ascent or CO2 => DiveLogDepthUtil.AreSamplesReadable(diveLog),
        Deco or Temperature or GasDensity or O2H2N2 => DiveLogDepthUtil.IsUnitKnown(diveLog),
        _ => true,
    };

    /// <summary>The series that at least one of the dives can have.</summary>
    public static Dictionary<GraphSeriesType, bool> GetMergedValidityMap(IReadOnlyList<DiveLog> diveLogList)
    {
        var merged = new Dictionary<GraphSeriesType, bool>();
        foreach (var map in diveLogList.Select(GetGraphValidityMapForSingleDive))
        {
            // The first map becomes the result itself, which is fine as it was made for this call.
            // Its false entries stay until a later dive has true: a freedive followed by a
            // decompression dive ends with Deco true.
            if (merged.Count == 0) merged = map;
            foreach (var (type, isValid) in map)
                if (isValid) merged[type] = true;
        }

        return merged;
    }

    /// <summary>
    /// For the three old products only the mode counts. Even with aiEnabled true, their Pressure
    /// stays false.
    /// </summary>
    public static Dictionary<GraphSeriesType, bool> GetValidityMap(int product, int oem, bool aiEnabled, int diveLogMode, int decoModel, bool sacEnabled)
        => product is FinalLog.FENDLE_PRODUCT or FinalLog.DUNNEL_PRODUCT or FinalLog.BRENNIC_PRODUCT
            ? GetToggleValidityMapBrennicAndBelow(diveLogMode)
            : GetValidityMapPostBrennic(oem, aiEnabled, diveLogMode, decoModel, sacEnabled);

    /// <summary>The oldest computers record no transmitters and no oxygen exposure.</summary>
    public static Dictionary<GraphSeriesType, bool> GetToggleValidityMapBrennicAndBelow(int mode)
    {
        if (mode == MODE_FREEDIVE) return new(FreeModeValidityMap);
        var hasGas = mode != MODE_GUAGE;
        return new()
        {
            [Depth] = true,
            [Deco] = hasGas,
            [Temperature] = true,
            [O2H2N2] = hasGas,
            [Pressure] = false,
            [PressureRate] = false,
            [CCR] = false,
            [Sac] = false,
            [O2Sensor] = hasGas && !IsOpenCircuitMode(mode),
            [Cns] = false,
            [GF99] = false,
            [Ascent] = true,
            [GasDensity] = true,
            [CO2] = false,
            [GasSwitches] = true,
            [Milestones] = true,
            [Events] = true,
            [NDL] = hasGas,
        };
    }

    public static Dictionary<GraphSeriesType, bool> GetValidityMapPostBrennic(int oem, bool aiEnabled, int diveLogMode, int decoModel, bool sacEnabled)
    {
        if (diveLogMode == MODE_FREEDIVE) return new(FreeModeValidityMap);
        // Gauge mode switches off all that depends on the breathing gas or on decompression, while
        // depth, temperature, ascent and transmitter pressures stay.
        var hasGas = diveLogMode != MODE_GUAGE;
        // This maker's rebreathers report their cylinders and the carbon dioxide in the loop.
        var reportsLoop = oem == DiveLogHeader.OEM_IQSUB && diveLogMode is MODE_CC_BO_1 or MODE_CC_BO_2;
        return new()
        {
            [Depth] = true,
            [Deco] = hasGas,
            [Temperature] = true,
            [O2H2N2] = hasGas,
            [Pressure] = aiEnabled,
            [PressureRate] = aiEnabled,
            [CCR] = reportsLoop,
            [Sac] = sacEnabled,
            [O2Sensor] = hasGas && !IsOpenCircuitMode(diveLogMode),
            [Cns] = hasGas,
            [GF99] = hasGas && decoModel != DiveLogHeader.DECO_MODEL_DCIEM,
            [Ascent] = true,
            [GasDensity] = hasGas && diveLogMode != MODE_PPO2_DISPLAY,
            [CO2] = reportsLoop,
            [GasSwitches] = true,
            [Milestones] = true,
            [Events] = true,
            [NDL] = hasGas,
        };
    }

    /// <summary>The partner's system has series of its own, one of them in place of the air consumption.</summary>
    public static void AppendAveloFields(DiveLog diveLog, Dictionary<GraphSeriesType, bool> validSeriesMap)
    {
        var isAvelo = IsAveloDive(diveLog);
        // Writes all three entries for every dive, so a dive without this system has them as false
        // and not missing.
        validSeriesMap[AveloBuoyancy] = validSeriesMap[AveloPercentAir] = validSeriesMap[AveloRMV] = isAvelo;
        validSeriesMap[AveloPumpingStatus] = false;
        // Needs the finished table, as it overrides a Sac that the transmitters have already
        // switched on.
        if (isAvelo) validSeriesMap[Sac] = false;
    }

    /// <summary>
    /// Gauge mode is not open circuit here, so the callers also check hasGas before they allow
    /// O2Sensor.
    /// </summary>
    private static bool IsOpenCircuitMode(int mode) => mode is MODE_OC_TEC or MODE_OC_REC;
}
