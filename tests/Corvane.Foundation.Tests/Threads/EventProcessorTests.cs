/*
 * Checks when queued actions run: QueueEvent may be called from several threads, and each Pump of
 * the loop drains what was queued before it. A failure or a newly queued action leaves work for
 * the next drain, and the order of queueing is kept.
 */
using Corvane.TestKit;

namespace Corvane.Foundation.Tests;

public class EventProcessorTests
{
    [Fact]
    public void A_failing_action_ends_its_drain_and_the_rest_runs_first_in_the_next()
    {
        using var loop = new PumpedMainLoop();
        using var log = new CapturedLog();
        var queue = new EventProcessor(loop);
        var ran = "";
        queue.QueueEvent(() => ran += "A");
        queue.QueueEvent(() => throw new InvalidOperationException("B"));
        queue.QueueEvent(() => ran += "C");

        loop.Pump();
        Assert.Equal("A", ran);
        Assert.Contains(log.Lines, line => line.Contains("B"));

        // C was left behind by the failure and runs before the newer D. B is not tried again.
        queue.QueueEvent(() => ran += "D");
        loop.Pump();
        Assert.Equal("ACD", ran);
    }

    [Fact]
    public void An_action_queued_by_an_action_waits_for_the_next_drain()
    {
        using var loop = new PumpedMainLoop();
        var queue = new EventProcessor(loop);
        var ran = "";
        queue.QueueEvent(() =>
        {
            // The first drain gives "12": the action queued here waits, even though the drain is
            // still under way.
            ran += "1";
            queue.QueueEvent(() => ran += "3");
        });
        queue.QueueEvent(() => ran += "2");

        loop.Pump();
        Assert.Equal("12", ran);
        loop.Pump();
        Assert.Equal("123", ran);
    }

    [Fact]
    public void Actions_of_many_threads_all_run_once_and_each_threads_in_order()
    {
        using var loop = new PumpedMainLoop();
        var queue = new EventProcessor(loop);
        // A plain list without a lock will do, since the actions run on the thread that pumps the
        // loop and not on those that queue them.
        var ran = new List<(int Thread, int Number)>();
        var work = Task.WhenAll(Enumerable.Range(0, 4).Select(thread => Task.Run(() =>
        {
            for (var i = 0; i < 500; i++)
            {
                // A copy for each round; the lambdas would otherwise share i and record whatever
                // it held when they ran.
                var number = i;
                queue.QueueEvent(() => ran.Add((thread, number)));
            }
        })));

        loop.PumpUntil(() => work.IsCompleted && ran.Count == 2000);
        foreach (var thread in ran.GroupBy(entry => entry.Thread))
            Assert.Equal(Enumerable.Range(0, 500), thread.Select(entry => entry.Number));
    }
}
