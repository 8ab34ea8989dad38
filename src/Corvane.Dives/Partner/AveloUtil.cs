namespace Corvane.Dives;

/// <summary>What a dive computer records of a dive with the partner's buoyancy system, and the dive's figures from it.</summary>
public static class AveloUtil
{
    private const int HighestRmv = 65519;
    private const int HighestBuoyancy = 32751;
    private const int StartOfDiveEvent = 11;
    private const int BuoyancyEvent = 54;
    private const int FormerBuoyancyEvent = 47;

    public static string AveloPumpstatusToString(int status) => (AveloPumpStatus)status switch
    {
        AveloPumpStatus.PUMPING => "Pumping",
        AveloPumpStatus.PURGING => "Purging",
        AveloPumpStatus.DROPOUT => "Dropout",
        _ => "None",
    };

    /// <summary>Litres per minute, 0 for a code.</summary>
    public static float GetInterpretedRMVValue(int recordedRMV) => RMVValueIsInMessageRange(recordedRMV) ? 0 : recordedRMV / 100f;

    public static bool RMVValueIsInMessageRange(int value) => value > HighestRmv;

    /// <summary>Kilograms without the diver's own offset, 0 for a code.</summary>
    public static float GetAdjustedBuoyancyInKg(int buoyancyInGrams, DiveLog diveLog)
        => BuoyancyValueIsInMessageRange(buoyancyInGrams) ? 0 : (buoyancyInGrams - diveLog.DiveLogFooter.AveloUserBuoyancyOffset) / 1000f;

    public static bool BuoyancyValueIsInMessageRange(int value) => value > HighestBuoyancy;

    /// <summary>The first transmitter's pressure in bar, −1 for a code.</summary>
    public static float GetUsableSamplePressureValue(DiveLogSample sample)
        => PressureIsUsable(sample) ? UnitConverter.ConvertTankUnits(sample.WAISensor0Pressure, SettingDefinitions.TankUnits.Bar) : -1;

    /// <summary>Whether a record kept raw tells that the diver reset the buoyancy.</summary>
    public static bool IsAveloEvent(DiveLog diveLog, DiveLogSample sample) => EventType(sample) switch
    {
        BuoyancyEvent => true,
        FormerBuoyancyEvent => diveLog.FinalLog.Product is FinalLog.HESSIK_PRODUCT or FinalLog.LORRIN_PRODUCT,
        _ => false,
    };

    /// <summary>Seconds from the start of the dive to a reset of the buoyancy, −1 when the entry is none.</summary>
    public static float GetBuoyancyResetTimepoint(DiveLog diveLog, DiveLogSample sample)
        => IsAveloEvent(diveLog, sample) ? (long)CoreParserUtilities.ParsingUtil.ParseQuad(sample.RawBytes!, 4) - diveLog.DiveLogHeader.Timestamp : -1;

    /// <summary>Seconds of profile before the computer noted the start of the dive; only the partner's dives have them.</summary>
    public static int GetTimestampOffsetOfFirstSample(DiveLog diveLog, IReadOnlyList<DiveLogSample> samples)
    {
        if (!DiveLogModeUtils.IsAveloDive(diveLog)) return 0;
        var samplesBefore = 0;
        foreach (var sample in samples)
        {
            if (EventType(sample) == StartOfDiveEvent) return diveLog.DiveLogHeader.SampleRateMs / 1000 * samplesBefore;
            if (sample.RawBytes is null) samplesBefore++;
        }
        return 0;
    }

    /// <summary>Notes the extremes of a partner dive; where no sample had a value, the values they start from remain.</summary>
    public static void CacheSampleValuesToDiveLog(DiveLog diveLog, IReadOnlyList<DiveLogSample> samples)
    {
        if (!DiveLogModeUtils.IsAveloDive(diveLog)) return;

        var metric = DiveLogDepthUtil.DepthUnitsAreMetric(diveLog);
        var (lowestBuoyancy, highestBuoyancy, buoyancySum, buoyancyCount) = (100_000, -10_000, 0, 0);
        var (lowestRmv, highestRmv, highestPressure) = (100_000f, 0f, 0);
        foreach (var sample in samples)
        {
            if (!DiveLogDepthUtil.IsAtDepth(sample, metric)) continue;
            if (!BuoyancyValueIsInMessageRange(sample.AveloBuoyancyGrams))
            {
                lowestBuoyancy = Math.Min(lowestBuoyancy, sample.AveloBuoyancyGrams);
                highestBuoyancy = Math.Max(highestBuoyancy, sample.AveloBuoyancyGrams);
                buoyancySum += sample.AveloBuoyancyGrams;
                buoyancyCount++;
            }
            if (GetInterpretedRMVValue(sample.AveloRMV) is > 0 and var rmv)
            {
                lowestRmv = Math.Min(lowestRmv, rmv);
                highestRmv = Math.Max(highestRmv, rmv);
            }
            if (PressureIsUsable(sample)) highestPressure = Math.Max(highestPressure, sample.WAISensor0Pressure);
        }

        var figures = diveLog.InterpretedLogData;
        figures.AveloMaxPressure = highestPressure;
        figures.AveloMinBuoyancy = lowestBuoyancy;
        figures.AveloMaxBuoyancy = highestBuoyancy;
        figures.AveloAverageBuoyancy = buoyancyCount == 0 ? 0 : buoyancySum / buoyancyCount;
        figures.AveloMinRMV = lowestRmv;
        figures.AveloMaxRMV = highestRmv;
    }

    private static bool PressureIsUsable(DiveLogSample sample)
        => DiveLogParserLocalizedUtil.ParseTankMessage(sample.WAISensor0Battery, sample.WAISensor0Pressure).Length == 0;

    private static int EventType(DiveLogSample sample) => sample.RawBytes is { Length: > 1 } record ? record[1] : -1;
}
