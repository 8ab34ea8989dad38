/*
 * Checks two ways to wait: WaitForSecondsOrTrigger, driven by a loop whose clock the test moves by
 * hand, and the polls of TaskEx, which run in real time. A trigger or a WaitWhile condition keeps
 * the wait going while it is true; WaitUntil ends on true.
 */
using Corvane.TestKit;

namespace Corvane.Foundation.Tests;

public class WaitTests
{
    [Fact]
    public void A_wait_ends_when_its_whole_seconds_are_up_or_its_trigger_turns_false()
    {
        using var loop = new PumpedMainLoop();
        var looks = 0;
        var goOn = true;
        bool Trigger()
        {
            looks++;
            return goOn;
        }

        // Even a wait of zero seconds asks its trigger, and does so once.
        Assert.False(new WaitForSecondsOrTrigger(0, Trigger).keepWaiting);
        Assert.Equal(1, looks);

        // Begun at 0.9 s, the 1.5 second wait still runs at 1.999 s and is over by 2.049 s: it
        // ends as the clock reaches a whole second, not at 2.4 s.
        loop.Advance(TimeSpan.FromMilliseconds(900));
        var timeUp = Wait(new WaitForSecondsOrTrigger(1.5f, Trigger));
        loop.Advance(TimeSpan.FromMilliseconds(1099));
        Assert.False(timeUp.IsCompleted);
        loop.Advance(TimeSpan.FromMilliseconds(50));
        Assert.True(timeUp.IsCompletedSuccessfully);

        var triggered = Wait(new WaitForSecondsOrTrigger(1000, Trigger));
        loop.Advance(TimeSpan.FromSeconds(10));
        Assert.False(triggered.IsCompleted);
        goOn = false;
        loop.Advance(TimeSpan.FromMilliseconds(50));
        Assert.True(triggered.IsCompletedSuccessfully);
    }

    [Fact]
    public async Task A_polled_condition_ends_the_wait_and_so_does_its_failure_or_the_time_limit()
    {
        using var log = new CapturedLog();
        var looks = 0;
        // The condition counts its own calls, so one call too many would show: the third ends this
        // wait, the sixth the next.
        await TaskEx.WaitWhile(() => ++looks < 3, frequency: 1);
        Assert.Equal(3, looks);
        await TaskEx.WaitUntil(() => ++looks == 6, frequency: 1);
        Assert.Equal(6, looks);

        // A condition that throws ends the wait and goes to the log, whereas the time limit
        // reaches the caller as an exception.
        await TaskEx.WaitWhile(() => throw new InvalidOperationException("gone"));
        Assert.Contains(log.Lines, line => line.Contains("gone"));
        await Assert.ThrowsAsync<TimeoutException>(() => TaskEx.WaitWhile(() => true, frequency: 1, timeout: 10));
    }

    private static async Task Wait(WaitForSecondsOrTrigger wait) => await wait;
}
