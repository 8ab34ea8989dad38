namespace Corvane.Dives;

/// <summary>
/// The way from one sample to the next, on which the depth changes evenly. Where samples lie sometimes closer and sometimes not, as the
/// points of a typed dive do, a mean counts these ways by the time that they took.
/// </summary>
/// <param name="From">The gas breathed on the way is this sample's.</param>
/// <param name="MeanDepth">In the dive's own unit.</param>
/// <param name="CountsForAverages">False for a way along the surface.</param>
internal readonly record struct DepthStretch(DiveLogSample From, float MeanDepth, float Seconds, bool CountsForAverages)
{
    public float StartTime => From.TimeSinceStartInSeconds;

    public float EndTime => StartTime + Seconds;

    /// <summary>Dive computers record at even intervals. Another program's file may not, and then tells none.</summary>
    public static bool AreUneven(DiveLogHeader header) => header.SampleRateMs < 0;

    /// <summary>All ways of the dive. The first leads from the surface to the first sample.</summary>
    public static IEnumerable<DepthStretch> Of(DiveLogHeader header, IEnumerable<DiveLogSample> samples)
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
    public static float? MeanOf(IEnumerable<DepthStretch> stretches)
    {
        var (sum, seconds) = (0f, 0f);
        foreach (var stretch in stretches)
        {
            if (!stretch.CountsForAverages) continue;
            sum += stretch.MeanDepth * stretch.Seconds;
            seconds += stretch.Seconds;
        }

        return seconds > 0 ? sum / seconds : null;
    }
}
