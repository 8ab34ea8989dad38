/*
 * Builds small dives and samples for tests. The short Create passes a default final log to the
 * longer one, which fills in the header; Depths goes through Profile to get its times, while Raw
 * leaves them unset.
 */
namespace Corvane.Dives.Tests;

/// <summary>Dives and profiles as short as a test needs them; the interval is 10 seconds.</summary>
internal static class TestDive
{
    public static DiveLog Create(Action<DiveLogHeader>? header = null, int logVersion = 14) => Create(header, new FinalLog { Product = FinalLog.VARROW2_PRODUCT }, logVersion);

    public static DiveLog Create(Action<DiveLogHeader>? header, FinalLog finalLog, int logVersion = 14)
    {
        var dive = new DiveLog
        {
            DiveLogHeader = new() { LogVersion = logVersion, SampleRateMs = 10_000, SurfacePressure = 1000, Salinity = 1020, AI_Mode = DiveLogHeader.AI_MODE_T1 },
            DiveLogFooter = new(),
            FinalLog = finalLog,
            DiveLogDetails = new("1"),
        };
        // The delegate runs last, so what a test sets here replaces the defaults above.
        header?.Invoke(dive.DiveLogHeader);
        return dive;
    }

    public static DiveLogSample[] Profile(params DiveLogSample[] samples)
    {
        // 10 seconds here must match the SampleRateMs of 10,000 in Create.
        LogDataUtil.PopulateSampleTimeStamp(samples, 10);
        return samples;
    }

    public static DiveLogSample[] Depths(params float[] depths) => Profile([.. depths.Select(depth => new DiveLogSample { Depth = depth })]);

    public static DiveLogSample Raw(params byte[] record) => new() { RawBytes = record };
}
