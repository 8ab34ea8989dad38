/*
 * Checks how elapsed times are written and how stopwatches are kept under a tag, from start and
 * stop to reading and reset.
 */
namespace Corvane.Foundation.Tests;

public class StopwatchTests
{
    /// <summary>
    /// The one whole day is dropped, and the 459 ms are cut, not rounded, to .45.
    /// </summary>
    [Fact]
    public void A_time_is_written_without_its_days()
        => Assert.Equal("<sync 01:02:03.45>", StopWatchTools.FormattedElapsed(new TimeSpan(1, 1, 2, 3, 459), "sync", "<", ">"));

    [Fact]
    public void A_stopwatch_is_found_by_its_tag()
    {
        NamedStopwatch.Start("first step");
        Thread.Sleep(20);
        NamedStopwatch.Stop("first step");
        var stopped = NamedStopwatch.Elapsed("first step");
        // Leaves 5 ms below the sleep for timers that are not exact.
        Assert.True(stopped >= TimeSpan.FromMilliseconds(15), $"{stopped}");
        Assert.Equal(stopped, NamedStopwatch.Elapsed("first step"));
        Assert.StartsWith("first step 00:00:0", NamedStopwatch.FormattedElapsed("first step"), StringComparison.Ordinal);
        Assert.Equal("second step not available from [first step]", NamedStopwatch.FormattedElapsed("second step"));
        Assert.Equal(TimeSpan.MinValue, NamedStopwatch.Elapsed("second step"));
        // Resetting an unknown tag creates its stopwatch at zero, so the text turns from not
        // available into a time.
        NamedStopwatch.Reset("second step");
        Assert.Equal("second step 00:00:00.00", NamedStopwatch.FormattedElapsed("second step"));
    }
}
