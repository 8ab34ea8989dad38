/*
 * Simulates the long rebreather dive that GraphFrameMeasure draws. A sample every two seconds
 * makes 30 a minute, so the route has some 6,750 of them by its last point at minute 225, which
 * gives the plot long lines to paint.
 */
using Corvane.Dives;
using Corvane.TestKit;

namespace Corvane.Benchmarks;

/// <summary>Four hours with a rebreather, sampled every two seconds.</summary>
internal static class LongDive
{
    public static DiveLog Swim() => new SimulatedDive(new()
    {
        Computer = new(FinalLog.QUILLET3_PRODUCT, 0x2B90F7A1, 16, 93, Oem: DiveLogHeader.OEM_IQSUB),
        Number = 72,
        Start = new(2026, 10, 5, 9, 0, 0),
        SecondsBetweenSamples = 2,
        Water = new(Surface: 22, Bottom: 14, Thermocline: 20),
        Mode = DiveLogModeUtils.MODE_CC_BO_2,
        Rebreather = new(new(18, 35)),
        Cylinders = [new(new(18, 35), 12, 220, "3F70A1", "T1"), new(new(50, 0), 11, 210, "8C2E19", "T2", SwitchDepth: 21)],
        Route = [(0, 0), (5, 30), (30, 42), (60, 25), (100, 33), (140, 18), (180, 14), (225, 6)],
    }).Log;
}
