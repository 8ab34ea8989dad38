/*
 * Checks the queue that shows dialogs one after another by priority, with half a second before
 * each, and holds them back while another dialog is open. PumpedMainLoop supplies a clock that
 * moves only when Wait advances it, so the tests are exact to the millisecond. Add queues a
 * callback that appends its name to _shown, whose text is thus the order of showing. OpenDialogs
 * only tells the queue whether a dialog is open.
 */
using Corvane.TestKit;

namespace Corvane.Foundation.Tests;

public sealed class DialogManagerToolTests : IDisposable
{
    private readonly PumpedMainLoop _loop = new();
    private readonly OpenDialogs _dialogs = new();
    /// <summary>
    /// Read before the constructor body replaces the port, so that Dispose can put the former one
    /// back for other tests.
    /// </summary>
    private readonly IDialogs _former = MachinePorts.Dialogs;
    private string _shown = "";

    public DialogManagerToolTests() => MachinePorts.Dialogs = _dialogs;

    public void Dispose()
    {
        MachinePorts.Dialogs = _former;
        _loop.Dispose();
    }

    [Fact]
    public void The_lightest_shows_first_and_equals_in_their_order_one_each_half_second()
    {
        Add("D", QueuePriority.Low);
        Add("B", QueuePriority.Medium);
        Add("C", QueuePriority.Medium);
        Wait(499);
        Assert.Equal("", _shown);
        // A comes 499 ms after the others and is still shown first: the choice is made when the
        // time is up, not when a dialog is added.
        Add("A", QueuePriority.High);
        Wait(1);
        Assert.Equal("A", _shown);
        Wait(500);
        Assert.Equal("AB", _shown);
        Wait(1000);
        // B was shown at 1,000 ms, C follows at 1,500 and D at 2,000.
        Assert.Equal("ABCD", _shown);

        // The queue has run empty and must start again by itself.
        Add("E", QueuePriority.High);
        Wait(500);
        Assert.Equal("ABCDE", _shown);
    }

    [Fact]
    public void Nothing_shows_over_an_open_dialog()
    {
        _dialogs.IsShowing = true;
        Add("A", QueuePriority.High);
        Wait(10_000);
        Assert.Equal("", _shown);
        _dialogs.IsShowing = false;
        Wait(500);
        Assert.Equal("A", _shown);
    }

    [Fact]
    public void A_dialog_that_fails_is_dropped_and_the_next_one_shows()
    {
        using var log = new CapturedLog();
        // This one throws before it returns a task; the next returns a task that fails a frame
        // later. Both ways must be logged and must not stop the queue.
        DialogManagerTool.Add(() => throw new InvalidOperationException("at once"), QueuePriority.High);
        DialogManagerTool.Add(async () =>
        {
            await _loop.NextFrame();
            throw new InvalidOperationException("later");
        }, QueuePriority.High);
        Add("A", QueuePriority.Low);
        // Three turns of 500 ms: two for the failing dialogs, the third for A.
        Wait(1500);
        Assert.Equal("A", _shown);
        Assert.Contains(log.Lines, line => line.Contains("at once"));
        Assert.Contains(log.Lines, line => line.Contains("later"));
    }

    private void Add(string name, int weight) => DialogManagerTool.Add(() =>
    {
        _shown += name;
        // A completed task means that the dialog is already closed, so the next one need not wait
        // for it.
        return Task.CompletedTask;
    }, weight);

    private void Wait(int milliseconds) => _loop.Advance(TimeSpan.FromMilliseconds(milliseconds));

    private sealed class OpenDialogs : IDialogs
    {
        public bool IsShowing { get; set; }

        public Task<AlertAnswer> Show(Alert alert, CancellationToken cancellation) => throw new NotSupportedException();

        public Task<int?> Choose(string title, IReadOnlyList<string> options, int selected, CancellationToken cancellation) => throw new NotSupportedException();

        public Task<IReadOnlyList<int>?> ChooseSeveral(string title, IReadOnlyList<string> options, CancellationToken cancellation) => throw new NotSupportedException();

        public Task<string?> AskText(string title, string label, string text, TextRule? rule, CancellationToken cancellation) => throw new NotSupportedException();

        public IProgressDialog ShowProgress(string title, string text, bool canCancel, bool canHide = false) => throw new NotSupportedException();
    }
}
