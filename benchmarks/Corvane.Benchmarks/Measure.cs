using System.Diagnostics;

namespace Corvane.Benchmarks;

/// <summary>
/// One measure and its floor: the least that the same machine needs for the heart of the same work. Both run in
/// turn, several times, so that a slow or drifting machine slows both.
/// </summary>
/// <param name="CleanUp">What comes after the work and is no part of it.</param>
public sealed record Measure(string Name, Action Work, Action Floor, int Rounds = 9, Action? CleanUp = null)
{
    public double Run()
    {
        Time(Work);
        CleanUp?.Invoke();
        Floor();
        var work = new List<double>();
        var floor = new List<double>();
        for (var i = 0; i < Rounds; i++)
        {
            floor.Add(Time(Floor));
            work.Add(Time(Work));
            CleanUp?.Invoke();
        }

        Console.WriteLine(FormattableString.Invariant(
            $"  {Median(work) * 1000:0.0} ms against {Median(floor) * 1000:0.0} ms, medians of {Rounds} rounds"));
        return Median(work) / Median(floor);
    }

    private static double Time(Action action)
    {
        GC.Collect();
        GC.WaitForPendingFinalizers();
        var start = Stopwatch.GetTimestamp();
        action();
        return Stopwatch.GetElapsedTime(start).TotalSeconds;
    }

    private static double Median(List<double> values) => values.Order().ElementAt(values.Count / 2);
}
