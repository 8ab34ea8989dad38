namespace Corvane.Dives;

/// <summary>Cuts off what a dive computer goes on recording at the surface after the dive.</summary>
public static class DiveLogSampleTrimmer
{
    /// <summary>
    /// How many entries belong to the dive: the samples of its length, two more, and the records kept raw. All of them when the
    /// length is not known, as in the log of a computer that failed under water. Some lengths leave out a pause at the surface, but
    /// the dive never ends before the diver has come up for the last time.
    /// </summary>
    public static int GetExpectedNumberOfDiveSamples(DiveLog diveLog, IReadOnlyList<DiveLogSample> records)
    {
        var sampleRateMs = diveLog.DiveLogHeader.SampleRateMs;
        if (sampleRateMs < 1 || ToldValues.Duration(diveLog) is not { } seconds) return records.Count;
        var expected = (int)(MathF.Ceiling(seconds / UnitConverter.MsToSeconds(sampleRateMs)) + 2);
        return Math.Max(
            Math.Min(expected, records.Count) + records.Count(record => record.RawBytes is not null),
            DiveLogSamplesDecoUtil.GetLastSampleIndexBelowDepthThreshold(diveLog, records) + 2);
    }

    /// <summary>The entries of the dive, records kept raw among them.</summary>
    public static DiveLogSample[] GetTrimmedDiveLogRecords(DiveLog diveLog, IReadOnlyList<DiveLogSample> samples)
        => [.. samples.Take(GetExpectedNumberOfDiveSamples(diveLog, samples))];

    /// <summary>The samples of the dive without the records kept raw, as lists and figures show them.</summary>
    public static DiveLogSample[] GetDisplayableSamples(DiveLog diveLog, IReadOnlyList<DiveLogSample> records)
    {
        DiveLogSample[] samples = [.. records.Where(record => record.RawBytes is null)];
        return GetTrimmedDiveLogRecords(diveLog, samples);
    }

    /// <summary>The entries up to one after the last that is deeper than 0; all of them when none is.</summary>
    public static DiveLogSample[] TrimNonZeroDiveSamplesFromEnd(IReadOnlyList<DiveLogSample> samples)
        => [.. samples.Take(GetLastRecordWithDepth(samples) + 2)];

    private static int GetLastRecordWithDepth(IReadOnlyList<DiveLogSample> samples)
    {
        for (var index = samples.Count - 1; index > 0; index--)
        {
            if (samples[index].Depth > 0) return index;
        }
        return samples.Count - 1;
    }
}
