namespace Corvane.Foundation;

/// <summary>Times one stretch of code, for a developer who is working on it.</summary>
public static class SimpleTimeProfiler
{
    private static TimeSpan _elapsed;
    private static long _start;

    /// <summary>The time of the stretch that was timed last.</summary>
    public static long TotalMs => (long)_elapsed.TotalMilliseconds;

    public static void Start() => _start = MachinePorts.Clock.GetTimestamp();

    /// <summary>Answers the milliseconds since the start.</summary>
    public static long Stop()
    {
        _elapsed = MachinePorts.Clock.GetElapsedTime(_start);
        return TotalMs;
    }

    /// <summary>Answers the milliseconds since the start, and logs them.</summary>
    public static long StopLog(string text)
    {
        var elapsed = Stop();
        LogManager.Trace($"[{elapsed}] {text}", LogManager.LOGLEVEL.GENERAL);
        return elapsed;
    }
}
