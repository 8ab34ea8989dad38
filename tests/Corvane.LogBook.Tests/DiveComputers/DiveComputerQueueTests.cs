using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;
using static Corvane.LogBook.DiveComputers.CommandEvent;

namespace Corvane.LogBook.Tests.DiveComputers;

public sealed class DiveComputerQueueTests : IScreenAwake, IDisposable
{
    private readonly PumpedMainLoop _loop = new();
    private readonly IScreenAwake _former = MachinePorts.ScreenAwake;
    private readonly DiveComputerQueue _queue = new();
    private readonly TaskCompletionSource _running = new();
    private readonly List<string> _done = [];
    private bool _isAwake;

    public DiveComputerQueueTests() => MachinePorts.ScreenAwake = this;

    void IScreenAwake.KeepAwake() => _isAwake = true;

    void IScreenAwake.AllowSleep() => _isAwake = false;

    public void Dispose()
    {
        _running.TrySetResult();
        _loop.PumpAll();
        MachinePorts.ScreenAwake = _former;
        _loop.Dispose();
    }

    [Fact]
    public void Every_command_ends_once_however_it_ends()
    {
        using var log = new CapturedLog();
        var first = _queue.AddToQueue(DOWNLOAD_LOG, () => _running.Task);
        var failing = _queue.AddToQueue(ENABLE_AI, () => throw new IOException("The link is gone."));
        var second = Add(DOWNLOAD_LOG);
        var third = Add(DOWNLOAD_LOG);
        var replaced = _queue.QueueFinalAction(UPLOAD_STARTUP_IMAGE, () => Task.CompletedTask);
        var firmware = new TaskCompletionSource();
        var final = _queue.QueueFinalAction(UPLOAD_FIRMWARE, () => firmware.Task);
        Assert.Equal((3, 4), (_queue.GetNumCommandsWithId(DOWNLOAD_LOG), _queue.TotalCommands()));

        _queue.RemoveCommandByOccurrence(DOWNLOAD_LOG, 2);
        _queue.RemoveCommandByOccurrence(DOWNLOAD_LOG, 2);
        _running.SetResult();
        _loop.PumpAll();

        Assert.Equal(
            [CommandEnd.Done, CommandEnd.Failed, CommandEnd.Done, CommandEnd.Dropped, CommandEnd.Dropped],
            _loop.PumpUntil(Task.WhenAll(first, failing, second, third, replaced)));
        Assert.Contains(log.Lines, line => line.Contains("DCCommandQueue Error[ENABLE_AI]: The link is gone.", StringComparison.Ordinal));

        // The dive computer will hang up after it, so nothing is taken on any more.
        Assert.True(_queue.WillCurrentCommandDisconnect());
        Assert.Equal(CommandEnd.Dropped, _loop.PumpUntil(Add(DOWNLOAD_LOG)));
        var clear = Add(CLEAR);
        Assert.False(final.IsCompleted);
        firmware.SetResult();
        Assert.Equal([CommandEnd.Done, CommandEnd.Done], _loop.PumpUntil(Task.WhenAll(final, clear)));
        Assert.False(_queue.IsOngoing());
    }

    [Fact]
    public void A_final_action_outlives_the_clearing_of_the_queue_and_waits_for_what_comes_later()
    {
        _queue.AddToQueue(STORE_DC, () => _running.Task);
        Add(DC_CONFIG);
        _queue.QueueFinalAction(UPLOAD_FIRMWARE, () => Note(UPLOAD_FIRMWARE));
        _queue.Clear();
        Add(ENABLE_AI);
        _running.SetResult();
        _loop.PumpAll();
        Assert.Equal([ENABLE_AI, UPLOAD_FIRMWARE], _done);
    }

    [Fact]
    public void The_diver_sees_a_run_of_dives_as_one_thing()
    {
        _queue.AddToQueue(DOWNLOAD_LOG, () => _running.Task);
        Add(DOWNLOAD_LOG);
        Add(DOWNLOAD_LOGS_COMPLETE);
        Assert.Null(_queue.GetNextUserShowingCommand());
        Add(ENABLE_AI);
        Add(DOWNLOAD_LOG);
        _queue.QueueFinalAction(UPLOAD_FIRMWARE, () => Task.CompletedTask);
        Assert.Equal([DOWNLOAD_LOG, ENABLE_AI, UPLOAD_FIRMWARE], _queue.GetAllUpcomingCommands());
        Assert.Equal(ENABLE_AI, _queue.GetNextUserShowingCommand());
        _queue.RemoveCommandsById(ENABLE_AI);
        Assert.Equal(UPLOAD_FIRMWARE, _queue.GetNextUserShowingCommand());
        _queue.RemoveCommandByOccurrence(UPLOAD_FIRMWARE, 1);
        Assert.Equal(("", null), (_queue.FinalActionId, _queue.GetNextUserShowingCommand()));
    }

    [Fact]
    public void The_screen_stays_awake_until_the_last_queue_has_moved_its_last_dive()
    {
        var other = new DiveComputerQueue();
        var otherDive = new TaskCompletionSource();
        _queue.AddToQueue(DC_CONFIG, () => Task.CompletedTask);
        Assert.False(_isAwake);
        _queue.AddToQueue(DOWNLOAD_LOG, () => _running.Task);
        other.AddToQueue(DOWNLOAD_LOG, () => otherDive.Task);
        Add(ENABLE_AI);
        otherDive.SetResult();
        _loop.PumpAll();
        Assert.True(_isAwake);
        _running.SetResult();
        _loop.PumpAll();
        Assert.False(_isAwake);
    }

    private Task<CommandEnd> Add(string id) => _queue.AddToQueue(id, () => Note(id));

    private Task Note(string id)
    {
        _done.Add(id);
        return Task.CompletedTask;
    }
}
