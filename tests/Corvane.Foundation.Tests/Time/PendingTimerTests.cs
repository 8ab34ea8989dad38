/*
 * Checks two restartable timers on a simulated clock. PendingTaskTimer reports how each wait ended
 * to its callback, and the tests collect these results in _ends. PendingThreadTimer runs its
 * action on another thread, so after advancing the clock the tests pump until the effect shows.
 */
using Corvane.TestKit;
using static Corvane.Foundation.PendingTaskTimer.TimerResult;

namespace Corvane.Foundation.Tests;

public sealed class PendingTimerTests : IDisposable
{
    private readonly PumpedMainLoop _loop = new();
    private readonly List<PendingTaskTimer.TimerResult> _ends = [];

    public void Dispose() => _loop.Dispose();

    [Fact]
    public void A_restart_cancels_the_wait_and_a_stop_ends_the_newest()
    {
        var timer = new PendingTaskTimer(1000, (result, _) => _ends.Add(result));
        // Stopping a timer that was never started reports nothing.
        timer.Stop();
        timer.Start();
        timer.Start();
        // The cancelled first wait is not reported inside Start but only once the loop is pumped.
        Assert.Empty(_ends);

        // The first wait has ended by now. It must not have disposed of the second one's cancellation source.
        _loop.PumpUntil(() => _ends.Count == 1);
        timer.Stop();
        _loop.PumpUntil(() => _ends.Count == 2);
        Assert.Equal([Canceled, Canceled], _ends);

        // This delay replaces the 1000 of the constructor for the new wait.
        timer.Start(50);
        Wait(49);
        Assert.Equal(2, _ends.Count);
        Wait(1);
        Assert.Equal([Canceled, Canceled, Complete], _ends);
    }

    [Fact]
    public void A_timer_that_its_own_callback_restarts_can_still_be_stopped()
    {
        // Declared first, because the callback refers to the timer that is being created.
        PendingTaskTimer? timer = null;
        timer = new PendingTaskTimer(1000, (result, _) =>
        {
            _ends.Add(result);
            if (result == Complete) timer!.Start();
        });
        timer.Start();
        Wait(1000);
        timer.Stop();
        _loop.PumpUntil(() => _ends.Count == 2);
        Assert.Equal([Complete, Canceled], _ends);
    }

    [Fact]
    public void A_callback_that_fails_hears_of_it_and_a_senseless_delay_is_an_error()
    {
        using var log = new CapturedLog();
        var timer = new PendingTaskTimer(10, (result, _) =>
        {
            _ends.Add(result);
            throw new InvalidOperationException();
        });
        timer.Start();
        Wait(10);
        timer.Start(-2);
        // Complete makes the callback throw, which brings the first Error; the delay of -2 brings
        // the second. Throwing while handling Error does not call it again.
        Assert.Equal([Complete, Error, Error], _ends);
    }

    [Fact]
    public void The_thread_timer_fires_once_a_full_interval_after_its_last_restart_and_off_the_main_thread()
    {
        var fired = 0;
        var onMainThread = true;
        var timer = new PendingThreadTimer(100, () =>
        {
            // Written before the count goes up, so a test that sees fired at 1 also sees this
            // value.
            onMainThread = _loop.IsMainThread;
            Interlocked.Increment(ref fired);
        });
        // Creating the timer does not start it, so nothing fires during this second.
        Wait(1000);
        timer.Restart();
        Wait(99);
        timer.Restart();
        Wait(99);
        Assert.True(timer.Enabled);
        // The restart after 99 ms began a new interval of 100, so it ends here, 199 ms after the
        // first start.
        Wait(1);
        _loop.PumpUntil(() => fired == 1);
        Assert.False(onMainThread);
        Assert.False(timer.Enabled);

        timer.Restart();
        timer.Stop();
        Wait(1000);
        timer.Restart();
        // Begins a full new interval of 200 for the running timer, which is still waiting at 199.
        timer.SetTime(200);
        Wait(199);
        Assert.True(timer.Enabled);
        Wait(1);
        _loop.PumpUntil(() => fired == 2);
        Assert.Throws<ArgumentOutOfRangeException>(() => timer.SetTime(0));
    }

    [Fact]
    public void A_failing_thread_timer_is_logged()
    {
        using var log = new CapturedLog();
        var timer = new PendingThreadTimer(100, () => throw new InvalidOperationException("lost"));
        timer.Restart();
        Wait(100);
        // The action fails on another thread, so the test waits for the log line instead of
        // expecting it at once.
        _loop.PumpUntil(() => log.Lines.Any(line => line.Contains("lost")));
    }

    private void Wait(int milliseconds) => _loop.Advance(TimeSpan.FromMilliseconds(milliseconds));
}
