namespace Corvane.Dives;

public static class DiveLogSamplesDecoUtil
{
    private const int HighestGradientFactor = 199;
    private const int HighestNoDecoLimit = 99;

    /// <summary>The highest gradient factor from the last sample below the threshold to the end.</summary>
    public static int GetEndDiveGF99(DiveLog diveLog, IReadOnlyList<DiveLogSample> samples)
    {
        var last = GetLastSampleIndexBelowDepthThreshold(diveLog, samples);
        if (last < 0) return 0;
        return samples.Skip(last).Select(sample => sample.Gf99).Where(gf99 => gf99 <= HighestGradientFactor).DefaultIfEmpty().Max();
    }

    /// <summary>−1 when there is none; the first entry never counts.</summary>
    public static int GetLastSampleIndexBelowDepthThreshold(DiveLog diveLog, IReadOnlyList<DiveLogSample> samples)
    {
        for (var index = samples.Count - 1; index > 0; index--)
        {
            if (samples[index].RawBytes is null && DiveLogDepthUtil.IsBelowThreshold(samples[index], diveLog.DiveLogHeader)) return index;
        }
        return -1;
    }

    /// <summary>Minutes, never more than the 99 that a dive computer shows.</summary>
    public static int GetMinimumNDL(IReadOnlyList<DiveLogSample> samples)
        => samples.Where(sample => sample.RawBytes is null).Select(sample => sample.CurrentNoDecoLimit).Append(HighestNoDecoLimit).Min();

    /// <summary>The longest stop in minutes. Records kept raw count as 0; an empty list gives the smallest integer.</summary>
    public static int GetMaxDecoObligation(IReadOnlyList<DiveLogSample> samples)
        => samples.Count == 0 ? int.MinValue : samples.Max(sample => sample.NextStopTime);
}
