using Corvane.Dives;

namespace Corvane.TestKit;

/// <summary>A session of freedives in one log: each point of the route is the start of a dive and its depth; the last one ends the session.</summary>
public static class SimulatedFreedives
{
    private const int SamplesPerRecord = 4;

    public static DiveLog Swim(DivePlan plan)
    {
        var samples = new List<DiveLogSample>();
        var (depth, speed, next, swell) = (0.0, 0.0, 0, new Wander(plan.Number, 5));
        var (target, isTurning) = (0.0, 0);
        for (var second = 0; second < plan.Route[^1].Minute * 60 || samples.Count % SamplesPerRecord > 0; second++)
        {
            if (second >= plan.Route[next].Minute * 60 && next < plan.Route.Length - 1) target = plan.Route[next++].Depth;
            // A few seconds at the bottom, then up.
            if (target > 0 && depth > target - 0.5 && ++isTurning > 4) (target, isTurning) = (0, 0);

            // Strong strokes until the body sinks by itself, and a slow last part of the way up.
            var wanted = Math.Clamp((target - depth) / 2, depth < 8 ? -0.8 : -1.1, depth < 10 ? 0.9 : 1.1);
            speed += (wanted - speed) * 0.35;
            depth = Math.Max(0, depth + speed);
            if (target == 0 && depth < 0.3) (depth, speed) = (0, 0);
            samples.Add(new()
            {
                Depth = (float)Math.Round(plan.Water.Pressure(depth) * 1_000 + 6 * (1 + swell.At(second))),
                WaterTemperature = (int)plan.Water.Temperature(depth),
                AscentRate = (float)Math.Round(-speed * 60, 1),
                BatteryVoltage = 3.9f,
            });
        }

        var header = ComputerRecord.Header(plan);
        header.SampleRateMs = 1_000;
        var footer = ComputerRecord.Footer(plan, samples.Count);
        footer.MaxDiveDepth = (float)plan.Water.Depth(samples.Max(sample => sample.Depth) / 1_000);
        return new() { DiveLogHeader = header, DiveLogFooter = footer, DiveLogSamples = samples, FinalLog = ComputerRecord.Final(plan.Computer) };
    }
}
