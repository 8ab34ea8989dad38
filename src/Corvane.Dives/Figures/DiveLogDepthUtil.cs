namespace Corvane.Dives;

public static class DiveLogDepthUtil
{
    // Single precision like the recorded depths: 0.9 as a double is more than a sample at exactly 0.9 m.
    private const float ThresholdMetres = 0.9f;
    private const float ThresholdFeet = 3f;

    public static bool DepthUnitsAreMetric(DiveLog diveLog) => diveLog.DiveLogHeader.DepthUnitSystem == DiveLogHeader.DEPTH_UNITS_METRIC;

    /// <summary>False for a damaged log or one of a newer computer, whose depths and temperatures then mean nothing.</summary>
    public static bool IsUnitKnown(DiveLog diveLog) => Enum.IsDefined((SettingDefinitions.LengthUnits)diveLog.DiveLogHeader.DepthUnitSystem);

    /// <summary>Whether a diver at this depth is diving and not at the surface.</summary>
    public static bool DepthIsWithinThresholdRequirements(float depth, bool unitsAreMetric)
        => depth >= (unitsAreMetric ? ThresholdMetres : ThresholdFeet);

    /// <summary>Whether a sample has readings from under water. Records that are kept raw have none.</summary>
    public static bool IsAtDepth(DiveLogSample sample, bool unitsAreMetric) => sample.RawBytes is null && DepthIsWithinThresholdRequirements(sample.Depth, unitsAreMetric);

    /// <summary>Whether a sample counts for the dive's averages: one at depth, and in a freedive also those at the surface between the descents.</summary>
    public static bool CountsForAverages(DiveLogSample sample, DiveLogHeader header) => header.Mode == DiveLogModeUtils.MODE_FREEDIVE
        ? sample.RawBytes is null
        : IsAtDepth(sample, header.DepthUnitSystem == DiveLogHeader.DEPTH_UNITS_METRIC);

    /// <summary>Whether a recorded depth, turned into metres, lies below the threshold.</summary>
    public static bool IsBelowThreshold(DiveLogSample sample, DiveLogHeader header)
        => GetDepthInMetres(sample, header) > ThresholdMetres;

    /// <summary>Whether the samples hold pressures in place of depths, as those of most freedives do.</summary>
    public static bool SamplesArePressures(DiveLogHeader header) => header.DiveSampleUnitSystem == DiveLogHeader.DEPTH_UNITS_MILLIBARS;

    /// <summary>Whether the samples tell how deep the diver was. Pressures do so in every unit.</summary>
    public static bool AreSamplesReadable(DiveLog diveLog) => SamplesArePressures(diveLog.DiveLogHeader) || IsUnitKnown(diveLog);

    public static float GetDepthInMetres(DiveLogSample sample, DiveLogHeader header) => SamplesArePressures(header)
        ? UnitConverter.Convert_pressure_mBars_to_depth_m_f(sample.Depth, header.SurfacePressure, header.Salinity)
        : UnitConverter.ConvertDepth(sample.Depth, header.DepthUnitSystem, DiveLogHeader.DEPTH_UNITS_METRIC);

    /// <summary>The mean in the dive's unit; the lowest float when it is not known.</summary>
    public static float CalculateAverageDepthFromRecords(DiveLog diveLog, IReadOnlyList<DiveLogSample> samples)
    {
        if (SampleInterval.Matter(diveLog.DiveLogHeader)) return SampleInterval.GetMeanDepth(SampleInterval.Of(diveLog.DiveLogHeader, samples)) ?? float.MinValue;
        var (sum, count) = (0f, 0);
        foreach (var sample in samples)
        {
            if (!CountsForAverages(sample, diveLog.DiveLogHeader)) continue;
            sum += sample.Depth;
            count++;
        }
        if (count == 0) return float.MinValue;
        var average = sum / count;
        if (SamplesArePressures(diveLog.DiveLogHeader)) average = ConvertAverageDepthForFreediving(diveLog.DiveLogHeader, average);
        return float.IsFinite(average) ? average : float.MinValue;
    }

    /// <summary>A freedive's samples hold pressures; this turns their mean into a depth.</summary>
    public static float ConvertAverageDepthForFreediving(DiveLogHeader header, float average) => UnitConverter.ConvertDepth(
        UnitConverter.Convert_pressure_mBars_to_depth_m_f(average, header.SurfacePressure, header.Salinity),
        DiveLogHeader.DEPTH_UNITS_METRIC,
        header.DepthUnitSystem);
}
