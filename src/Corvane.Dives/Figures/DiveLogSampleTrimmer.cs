namespace Corvane.Dives;

/// <summary>Cuts off what a dive computer goes on recording at the surface after the dive.</summary>
public static class DiveLogSampleTrimmer
{
    /// <summary>
    /// How many entries belong to a dive of this length: its samples, two more, and the records kept raw. All of them when
    /// the length is not known, as in the log of a computer that failed under water.
    /// </summary>
    public static int GetExpectedNumberOfDiveSamples(IReadOnlyList<DiveLogSample> records, int diveTimeInSeconds, int sampleRateMs)
    {
        if (sampleRateMs < 1 || diveTimeInSeconds < 1) return records.Count;
        var expected = (int)(MathF.Ceiling(diveTimeInSeconds / UnitConverter.MsToSeconds(sampleRateMs)) + 2);
        return Math.Min(expected, records.Count) + records.Count(record => record.RawBytes is not null);
    }

    public static int GetExpectedNumberOfDiveSamples(DiveLog diveLog, IReadOnlyList<DiveLogSample> records)
        => GetExpectedNumberOfDiveSamples(records, diveLog.DiveLogFooter.DiveTimeInSeconds, diveLog.DiveLogHeader.SampleRateMs);

    /// <summary>The samples of the dive without the records kept raw.</summary>
    public static DiveLogSample[] TrimRawRecords(IReadOnlyList<DiveLogSample> records, int diveTimeInSeconds, int sampleRateMs)
    {
        DiveLogSample[] samples = [.. records.Where(record => record.RawBytes is null)];
        return [.. samples.Take(GetExpectedNumberOfDiveSamples(samples, diveTimeInSeconds, sampleRateMs))];
    }

    /// <summary>The entries of the dive, records kept raw among them.</summary>
    public static DiveLogSample[] GetTrimmedDiveLogRecords(DiveLog diveLog, IReadOnlyList<DiveLogSample> samples)
        => [.. samples.Take(GetExpectedNumberOfDiveSamples(diveLog, samples))];

    /// <summary>The samples of the dive as lists and figures show them.</summary>
    public static DiveLogSample[] GetDisplayableSamples(DiveLog diveLog, IReadOnlyList<DiveLogSample> samples)
        => TrimRawRecords(samples, diveLog.DiveLogFooter.DiveTimeInSeconds, diveLog.DiveLogHeader.SampleRateMs);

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
