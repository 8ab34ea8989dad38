using System.Diagnostics;

namespace Corvane.TestKit;

/// <summary>How long a test waits for what it expects. A busy machine takes its time; on any other it comes soon.</summary>
public static class Patience
{
    public static readonly TimeSpan Longest = TimeSpan.FromMinutes(1);

    /// <summary>Looks again and again, on the caller's thread, which does its other work in between.</summary>
    public static async Task Until(Func<bool> isReached)
    {
        for (var start = Stopwatch.GetTimestamp(); !isReached(); await Task.Delay(10))
        {
            if (Stopwatch.GetElapsedTime(start) > Longest) throw new TimeoutException("What the test waits for has not come about.");
        }
    }
}
