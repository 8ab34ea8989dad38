namespace Corvane.Dives;

/// <summary>
/// The time from one sample to the next, in which the depth changes evenly. Where these times are long or differ, as in a dive typed
/// by hand, a mean must count seconds and not samples.
/// </summary>
/// <param name="From">The sample that begins the interval; its gas is breathed until the next one.</param>
/// <param name="MeanDepth">In the dive's own unit.</param>
/// <param name="CountsForAverages">False for time at the surface.</param>
internal readonly record struct SampleInterval(DiveLogSample From, float MeanDepth, float Seconds, bool CountsForAverages)
{
    /// <summary>Milliseconds.</summary>
    private const int LongestOfDiveComputers = 10_000;

    public float EndTime => From.TimeSinceStartInSeconds + Seconds;

    /// <summary>
    /// Whether they must be counted: where they are longer than a dive computer's, the way down and up is a good part of the dive. Where
    /// they differ, as in some files of other programs, the header has no sample rate.
    /// </summary>
    public static bool Matter(DiveLogHeader header) => header.SampleRateMs is < 0 or > LongestOfDiveComputers;

    /// <summary>All intervals of the dive, the first of them from the surface to the first sample.</summary>
    public static IEnumerable<SampleInterval> Of(DiveLogHeader header, IEnumerable<DiveLogSample> samples)
    {
        DiveLogSample? last = null;
        foreach (var sample in samples)
        {
            if (sample.RawBytes is not null) continue;
            var from = last ?? sample with { Depth = 0, TimeSinceStartInSeconds = 0 };
            yield return new(
                from,
                (from.Depth + sample.Depth) / 2,
                MathF.Max(sample.TimeSinceStartInSeconds - from.TimeSinceStartInSeconds, 0),
                DiveLogDepthUtil.CountsForAverages(from, header) || DiveLogDepthUtil.CountsForAverages(sample, header));
            last = sample;
        }
    }

    /// <summary>None when the diver stayed at the surface.</summary>
    public static float? GetMeanDepth(IEnumerable<SampleInterval> intervals)
    {
        var (sum, seconds) = (0f, 0f);
        foreach (var interval in intervals)
        {
            if (!interval.CountsForAverages) continue;
            sum += interval.MeanDepth * interval.Seconds;
            seconds += interval.Seconds;
        }

        return seconds > 0 ? sum / seconds : null;
    }
}
