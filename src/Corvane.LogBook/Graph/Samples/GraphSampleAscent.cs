/*
 * Turns the depth difference between neighbouring samples into a signed rate, positive on the way
 * up. The loop skips raw records, scales each difference to a minute or, on freedives, to a
 * second, and passes it through the converter that UnitOfRate picks once for the dive. Each rate
 * needs the sample before it, so the samples must come in order of time.
 */
using Corvane.Dives;

namespace Corvane.LogBook.Graph;

/// <summary>How fast the diver goes up or down, per minute, on freedives per second.</summary>
internal sealed class GraphSampleAscent : ICreateGraphDataPoints
{
    private const int MsPerSecond = 1_000;
    private const int MsPerMinute = 60_000;

    public GraphSeriesData CreateSampleDataObject(DiveLog diveLog, IReadOnlyList<DiveLogSample> diveLogRecords, ToldValues told)
    {
        var header = diveLog.DiveLogHeader;
        var ascent = new GraphAscentData { IsFreedive = header.Mode == DiveLogModeUtils.MODE_FREEDIVE };
        var rateUnitMs = ascent.IsFreedive ? MsPerSecond : MsPerMinute;
        var toUserUnit = UnitOfRate(header);
        DiveLogSample? last = null;
        foreach (var sample in diveLogRecords)
        {
            if (sample.RawBytes is not null) continue;
            // The first sample is compared with itself, so its rate is 0.
            var before = last ?? sample;
            // Some logs don't tell their interval.
            var intervalMs = header.SampleRateMs > 0 ? header.SampleRateMs : (sample.TimeSinceStartInSeconds - before.TimeSinceStartInSeconds) * MsPerSecond;
            // From 20 to 18 in 10,000 ms gives 2 * (60,000 / 10,000) = 12 per minute upwards. An
            // interval of 0 gives 0 instead of a division by zero.
            var rate = intervalMs > 0 ? (before.Depth - sample.Depth) * (rateUnitMs / intervalMs) : 0;
            ascent.Add(sample.TimeSinceStartInSeconds, toUserUnit(rate));
            last = sample;
        }

        return ascent;
    }

    private static Func<float, float> UnitOfRate(DiveLogHeader header)
    {
        var unit = (int)Settings.LengthUnit;
        if (!DiveLogDepthUtil.SamplesArePressures(header)) return rate => UnitConverter.ConvertDepth(rate, header.DepthUnitSystem, unit);
        return rate => UnitConverter.ConvertDepth(
            UnitConverter.Convert_absolute_pressure_mBars_to_depth_m_f(rate, header.Salinity),
            DiveLogHeader.DEPTH_UNITS_METRIC,
            unit);
    }
}
