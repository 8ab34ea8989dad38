using Corvane.Dives;

namespace Corvane.TestKit;

/// <summary>A part of a dive on one gas and at one depth.</summary>
/// <param name="BarPerMinute">What each tank with a transmitter loses, as at the surface: the tanks that are breathed, and those that only cool.</param>
public sealed record Stretch(double Minutes, double Depth, GasMix Gas, params double[] BarPerMinute)
{
    public bool IsOnLoop { get; init; }

    /// <summary>What the last tank's transmitter sends in place of its pressure: that of the hose behind a shut valve, or 0 where it isn't heard.</summary>
    public double? SentBar { get; init; }
}

/// <summary>A dive whose consumption is known, to hold against what is shown of it.</summary>
public static class SteadyDive
{
    private const double PsiPerBar = 14.5038;

    private static readonly Water Water = new(Surface: 20, Bottom: 20);

    public static DiveLog Of(int number, params IReadOnlyList<Stretch> stretches) => Carrying([.. stretches.Select(stretch => stretch.Gas)], number, stretches);

    /// <param name="tanks">The gas in each tank, in the order in which they are set on the dive computer.</param>
    public static DiveLog Carrying(IReadOnlyList<GasMix> tanks, int number, params IReadOnlyList<Stretch> stretches)
    {
        var bar = stretches[0].BarPerMinute.Select(_ => 220d).ToArray();
        var plan = new DivePlan
        {
            Computer = SampleDives.TalvinTx,
            Number = number,
            Start = new(2026, 3, 1, 9, 0, 0),
            Water = Water,
            Route = [],
            Mode = stretches.Any(stretch => stretch.IsOnLoop) ? DiveLogModeUtils.MODE_CC_BO_2 : DiveLogModeUtils.MODE_OC_TEC,
            Cylinders = [.. bar.Select((pressure, index) => new Cylinder(tanks[Math.Min(index, tanks.Count - 1)], 11, pressure, $"00000{index + 1}", $"T{index + 1}"))],
        };
        var (header, samples) = (ComputerRecord.Header(plan), new List<DiveLogSample>());
        header.SampleRateMs = plan.SecondsBetweenSamples * 1_000;
        Record(stretches[0], depth: 0);
        foreach (var stretch in stretches)
        {
            for (var second = 0; second < stretch.Minutes * 60; second += plan.SecondsBetweenSamples)
            {
                Record(stretch, stretch.Depth);
                for (var tank = 0; tank < bar.Length; tank++)
                    bar[tank] -= stretch.BarPerMinute[tank] * plan.SecondsBetweenSamples / 60 * Water.Pressure(stretch.Depth) / Water.Pressure(0);
            }
        }

        Record(stretches[^1], stretches[^1].Depth);
        Record(stretches[^1], depth: 0);
        var footer = ComputerRecord.Footer(plan, samples.Count * plan.SecondsBetweenSamples);
        footer.MaxDiveDepth = samples.Max(sample => sample.Depth);
        return new() { DiveLogHeader = header, DiveLogFooter = footer, FinalLog = ComputerRecord.Final(plan.Computer), DiveLogSamples = samples };

        void Record(Stretch stretch, double depth) => samples.Add(new()
        {
            Depth = (float)depth,
            CurrentGasO2Percent = stretch.Gas.O2Percent,
            CurrentGasHePercent = stretch.Gas.HePercent,
            CircuitMode = stretch.IsOnLoop ? 0 : 1,
            WaterTemperature = (int)Water.Bottom,
            sensor0_data = Word(stretch, 0),
            sensor1_data = Word(stretch, 1),
            sensor2_data = Word(stretch, 2),
            sensor3_data = Word(stretch, 3),
        });

        int Word(Stretch stretch, int tank)
        {
            var sent = tank == bar.Length - 1 ? stretch.SentBar ?? bar[tank] : bar.ElementAtOrDefault(tank);
            return sent > 0 ? (int)Math.Round(sent * PsiPerBar / 2) : 0xFFFC;
        }
    }
}
