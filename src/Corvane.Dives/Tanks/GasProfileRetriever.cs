namespace Corvane.Dives;

/// <summary>Cuts a dive into the stretches that were breathed on one gas.</summary>
public static class GasProfileRetriever
{
    public static bool GasProfilesValidForDive(DiveLog diveLog)
        => diveLog.DiveLogHeader.DisplayMode is not (DiveLogModeUtils.MODE_FREEDIVE or DiveLogModeUtils.MODE_GUAGE);

    public static List<DiveGasProfile> CreateGasProfilesForDive(DiveLog diveLog, IReadOnlyList<DiveLogSample> samples)
    {
        if (!GasProfilesValidForDive(diveLog)) return [];
        var header = diveLog.DiveLogHeader;
        var profiles = SampleInterval.Matter(header) ? CreateByTime(header, samples) : CreateByCount(header, samples);
        if (!DiveLogDepthUtil.IsUnitKnown(diveLog)) profiles.ForEach(profile => profile.AverageDepthInMeters = float.NaN);
        return profiles;
    }

    /// <summary>
    /// The first sample of the dive never counts towards an average, and one that opens a later stretch counts
    /// twice. That must stay so, because the profiles that other installations have stored are made this way.
    /// </summary>
    private static List<DiveGasProfile> CreateByCount(DiveLogHeader header, IReadOnlyList<DiveLogSample> samples)
    {
        var profiles = new List<DiveGasProfile>();
        DiveGasProfile? current = null;
        var (endTime, depthSum, count) = (0f, 0f, 0);
        foreach (var sample in samples)
        {
            if (sample.RawBytes is not null) continue;
            if (current is null)
            {
                // The first gas was breathed from the surface on, also where samples begin later.
                profiles.Add(current = CreateNewProfileFromSample(sample with { TimeSinceStartInSeconds = 0 }, 0));
                continue;
            }
            var depth = UnitConverter.ConvertDepth(sample.Depth, header.DepthUnitSystem, DiveLogHeader.DEPTH_UNITS_METRIC);
            if (SampleGasIsDifferentThanPrevious(current, sample))
            {
                CompleteCalcsForCurrentProfile(current, endTime, depthSum, count);
                profiles.Add(current = CreateNewProfileFromSample(sample, profiles.Count));
                (depthSum, count) = (depth, 1);
            }
            if (DiveLogDepthUtil.DepthIsWithinThresholdRequirements(depth, unitsAreMetric: true))
            {
                endTime = sample.TimeSinceStartInSeconds;
                depthSum += depth;
                count++;
            }
        }
        if (current is not null) CompleteCalcsForCurrentProfile(current, endTime, depthSum, count);
        return profiles;
    }

    /// <summary>For samples whose intervals are long or differ.</summary>
    private static List<DiveGasProfile> CreateByTime(DiveLogHeader header, IReadOnlyList<DiveLogSample> samples)
    {
        var gases = new List<(DiveGasProfile Profile, List<SampleInterval> Intervals)>();
        foreach (var interval in SampleInterval.Of(header, samples))
        {
            if (gases is not [.., var current] || SampleGasIsDifferentThanPrevious(current.Profile, interval.From))
                gases.Add(current = (CreateNewProfileFromSample(interval.From, gases.Count), []));
            current.Intervals.Add(interval);
        }

        return gases.ConvertAll(gas =>
        {
            gas.Profile.EndTimeInSeconds = gas.Intervals.FindLast(interval => interval.CountsForAverages).EndTime;
            gas.Profile.AverageDepthInMeters = SampleInterval.GetMeanDepth(gas.Intervals) is { } depth
                ? UnitConverter.ConvertDepth(depth, header.DepthUnitSystem, DiveLogHeader.DEPTH_UNITS_METRIC)
                : float.NaN;
            return gas.Profile;
        });
    }

    private static DiveGasProfile CreateNewProfileFromSample(DiveLogSample sample, int profileIndex) => new()
    {
        profileIndex = profileIndex,
        O2Percent = sample.CurrentGasO2Percent,
        HePercent = sample.CurrentGasHePercent,
        CircuitMode = sample.CircuitMode,
        CircuitSwitchType = sample.CircuitSwitchType,
        StartTimeInSeconds = sample.TimeSinceStartInSeconds,
    };

    internal static bool SampleGasIsDifferentThanPrevious(DiveGasProfile profile, DiveLogSample sample)
        => profile.O2Percent != sample.CurrentGasO2Percent
        || profile.HePercent != sample.CurrentGasHePercent
        || profile.CircuitMode != sample.CircuitMode;

    private static void CompleteCalcsForCurrentProfile(DiveGasProfile profile, float endTime, float depthSum, int count)
    {
        profile.EndTimeInSeconds = endTime;
        profile.AverageDepthInMeters = depthSum / count;
    }
}
