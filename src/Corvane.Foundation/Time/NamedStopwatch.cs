using System.Diagnostics;

namespace Corvane.Foundation;

/// <summary>Times work that several places of the program share: each finds the stopwatch by its tag, from any thread.</summary>
public static class NamedStopwatch
{
    private static readonly Dictionary<string, Stopwatch> Stopwatches = [];

    /// <summary>Starts the stopwatch, always from zero.</summary>
    public static void Start(string tag)
    {
        lock (Stopwatches) Find(tag).Restart();
    }

    public static void Stop(string tag)
    {
        lock (Stopwatches) Stopwatches.GetValueOrDefault(tag)?.Stop();
    }

    /// <summary><see cref="TimeSpan.MinValue"/> for a tag that nobody has started.</summary>
    public static TimeSpan Elapsed(string tag)
    {
        lock (Stopwatches) return Stopwatches.GetValueOrDefault(tag)?.Elapsed ?? TimeSpan.MinValue;
    }

    public static void Reset(string tag)
    {
        lock (Stopwatches) Find(tag).Reset();
    }

    public static string FormattedElapsed(string tag)
    {
        lock (Stopwatches)
        {
            return Stopwatches.TryGetValue(tag, out var stopwatch)
                ? StopWatchTools.FormattedElapsed(stopwatch.Elapsed, tag)
                : $"{tag} not available from [{string.Join(", ", Stopwatches.Keys)}]";
        }
    }

    /// <summary>Stops all stopwatches.</summary>
    public static void Dispose()
    {
        lock (Stopwatches)
        {
            foreach (var stopwatch in Stopwatches.Values) stopwatch.Stop();
        }
    }

    private static Stopwatch Find(string tag) => Stopwatches.TryGetValue(tag, out var stopwatch) ? stopwatch : Stopwatches[tag] = new();
}
