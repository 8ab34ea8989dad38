/*
 * Pins down the order, counting and failure handling of CommandQueue. AddCommand and
 * AddPriorityCommand only place a command, while the AndRun methods also start the queue if it is
 * idle. A command leaves the waiting list before its action runs, but stays the current one until
 * its completion has been told. Most tests write what they observe into _heard and compare the
 * whole sequence.
 */
using Corvane.Foundation.Response;
using Corvane.TestKit;

namespace Corvane.Foundation.Tests;

public class CommandQueueTests
{
    private readonly CommandQueue _queue = new();
    private readonly List<string> _heard = [];

    [Fact]
    public void A_synchronous_command_added_to_an_idle_queue_has_run_when_the_call_returns()
    {
        _queue.OnStartCommand += command => _heard.Add("start " + command.SubjectId);
        _queue.OnCommandCountChanged += () => _heard.Add("count " + _queue.TotalCommands);
        _queue.OnCommandComplete += command => _heard.Add($"complete {command.SubjectId}, {_queue.NumCommandsWithId("A")} left");

        _queue.AddAndRun("A", () =>
        {
            // Added while A is running, so B only joins the waiting list; it starts after A has
            // completed and is not nested inside it.
            _queue.AddAndRun("B", () => _heard.Add("B"), false);
            _heard.Add("A");
        }, false);

        // The start is told before the count drops. "complete A, 1 left" counts A itself, which is
        // still current at that moment. The last "count 0" is told once the queue has gone idle.
        Assert.Equal(
            ["count 1", "start A", "count 0", "count 1", "A", "complete A, 1 left", "start B", "count 0", "B", "complete B, 0 left", "count 0"],
            _heard);
        Assert.False(_queue.OngoingAction);
        Assert.Null(_queue.CurrentCommand);
    }

    /// <summary>
    /// A letter is a waiting command, and "!" after it marks one that cannot be skipped. In
    /// "A!B!CD" the push passes over A and B and lands before C; in "AB!" the skippable A leads, so
    /// the push goes to the very front.
    /// </summary>
    [Theory]
    [InlineData("", "P")]
    [InlineData("A!", "A!P")]
    [InlineData("A!B!CD", "A!B!PCD")]
    [InlineData("AB!", "PAB!")]
    public void A_push_goes_behind_the_leading_commands_that_cannot_be_skipped(string waiting, string expected)
    {
        for (var i = 0; i < waiting.Length; i++)
            if (waiting[i] != '!') _queue.AddCommand(Command(waiting[i].ToString(), waiting[(i + 1)..].StartsWith('!')));

        _queue.AddPriorityCommand(Command("P", false));

        Assert.Equal(expected.Replace("!", ""), string.Concat(_queue.GetAllUpcomingCommands()));
    }

    [Fact]
    public void The_running_command_counts_as_one_of_its_id_but_does_not_wait_and_cannot_be_removed()
    {
        var work = new TaskCompletionSource();
        // The task stays open until SetResult, which keeps A running while the rest of the test
        // changes the waiting list.
        _queue.AddAsyncAndRun("A", () => work.Task, false);
        _queue.AddCommand(Command("A", true));
        _queue.AddCommand(Command("B", false));
        _queue.AddCommand(Command("C", false));

        Assert.Equal(2, _queue.NumCommandsWithId("A"));
        // Removes the waiting A although it cannot be skipped; that mark matters to pushes, not to
        // removal. The running A remains, so the count falls from 2 to 1.
        _queue.RemoveCommandsById("A");
        Assert.Equal(1, _queue.NumCommandsWithId("A"));
        // Contains looks at the waiting commands alone, unlike NumCommandsWithId.
        Assert.False(_queue.Contains("A"));

        _queue.RemoveCommandAtIndex(0);
        Assert.Equal(["C"], _queue.UpcomingCommands);
        Assert.Throws<ArgumentOutOfRangeException>(() => _queue.RemoveCommandAtIndex(1));

        _queue.Clear();
        // Clear empties the waiting list but leaves the running command alone.
        Assert.True(_queue.OngoingAction);
        // The completion is handled inside SetResult, so the next line already sees an idle queue.
        work.SetResult();
        Assert.False(_queue.OngoingAction);
        Assert.Empty(_heard);
    }

    [Fact]
    public void Every_failure_is_told_and_the_next_command_runs()
    {
        var failures = new List<IResponseDTO>();
        _queue.ErrorNotifier += (response, id) =>
        {
            failures.Add(response);
            _heard.Add("failed " + id);
        };

        _queue.AddAndRun("sync", () => throw new InvalidOperationException("no"), false);
        _queue.AddAsyncAndRun("async", () => Task.FromException(new InvalidOperationException("no")), false);
        _queue.AddAsyncAndRun("cancelled", () => Task.FromCanceled(new CancellationToken(true)), false);
        _queue.AddAndRun("fine", () => _heard.Add("fine"), false);

        Assert.Equal(["failed sync", "failed async", "failed cancelled", "fine"], _heard);
        // A synchronous failure reports message and stack trace as text and no exception; an
        // asynchronous one reports the bare message together with the exception.
        Assert.StartsWith("no\n   at ", failures[0].ErrorMessage);
        Assert.Null(failures[0].Exception);
        Assert.Equal("no", failures[1].ErrorMessage);
        Assert.IsType<InvalidOperationException>(failures[1].Exception);
        Assert.IsType<TaskCanceledException>(failures[2].Exception);
    }

    [Fact]
    public void A_listener_that_fails_does_not_stop_the_queue()
    {
        using var log = new CapturedLog();
        _queue.OnStartCommand += _ => throw new InvalidOperationException("start listener");
        _queue.OnCommandCountChanged += () => throw new InvalidOperationException("count listener");
        _queue.OnCommandComplete += _ => throw new InvalidOperationException("complete listener");
        _queue.ErrorNotifier += (_, _) => throw new InvalidOperationException("error listener");

        // The action throws as well, so that the error listener is called and gets its chance to
        // fail.
        _queue.AddAndRun("A", () => throw new InvalidOperationException(), false);
        _queue.AddAndRun("B", () => _heard.Add("B"), false);

        Assert.Equal(["B"], _heard);
        Assert.False(_queue.OngoingAction);
        foreach (var listener in new[] { "start", "count", "complete", "error" })
            Assert.Contains(log.Lines, line => line.Contains(listener + " listener"));
    }

    [Fact]
    public async Task Commands_of_several_threads_all_run_once_and_never_two_at_a_time()
    {
        const int threads = 4, commands = 2000;
        var running = 0;
        var overlaps = 0;
        var ran = 0;
        var all = new TaskCompletionSource();
        void Work()
        {
            if (Interlocked.Increment(ref running) > 1) Interlocked.Increment(ref overlaps);
            // Deliberately not interlocked: the queue's promise of one command at a time is what
            // keeps this count right.
            ran++;
            Interlocked.Decrement(ref running);
        }

        _queue.OnCommandCountChanged += () =>
        {
            // Relies on the count being told once more after the last command, when OngoingAction
            // is already false.
            if (Volatile.Read(ref ran) == threads * commands && !_queue.OngoingAction) all.TrySetResult();
        };
        await Task.WhenAll(Enumerable.Range(0, threads).Select(thread => Task.Run(() =>
        {
            for (var i = 0; i < commands; i++)
            {
                // Every tenth command finishes on a pool thread, so the queue also has to carry on
                // from threads that added nothing.
                if (i % 10 == 0) _queue.AddAsyncAndRun("A", () => Task.Run(Work), false);
                else _queue.PushAndRun("B", Work, i % 3 == 0);
                // Reads the waiting list while other threads change it; an exception here would
                // fail the test.
                _ = _queue.UpcomingCommands.Count;
            }
        })));

        // The time limit turns a lost command into a failure instead of an endless wait.
        await all.Task.WaitAsync(Patience.Longest);
        Assert.Equal(0, overlaps);
        Assert.Equal(0, _queue.TotalCommands);
    }

    private CommandSync Command(string id, bool cannotSkip) => new(id, () => _heard.Add(id), cannotSkip);
}
