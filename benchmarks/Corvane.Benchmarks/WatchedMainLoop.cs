/*
 * Runs a BackgroundMainLoop and times each action posted to it. NextFrame posts too, and the
 * context set in Post brings later work back to it, so that is timed as well.
 */
using System.Diagnostics;

namespace Corvane.Benchmarks;

/// <summary>Notes for how long the main thread was held at once.</summary>
internal sealed class WatchedMainLoop : IMainLoop
{
    private readonly BackgroundMainLoop _loop = new();
    private readonly MainLoopContext _context;

    public WatchedMainLoop() => _context = new(this);

    public bool IsMainThread => _loop.IsMainThread;

    /// <summary>
    /// Grows until it is set back, so set it to zero before a new measure.
    /// </summary>
    public TimeSpan Longest { get; set; }

    public void Post(Action action) => _loop.Post(() =>
    {
        // What this action leads to comes here too.
        SynchronizationContext.SetSynchronizationContext(_context);
        var start = Stopwatch.GetTimestamp();
        action();
        var held = Stopwatch.GetElapsedTime(start);
        if (held > Longest) Longest = held;
    });

    public Task NextFrame()
    {
        // What waits for the frame doesn't run inside SetResult, and so isn't counted into that
        // action's time.
        var turn = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        Post(turn.SetResult);
        return turn.Task;
    }

    public Task EndOfFrame() => NextFrame();

    public Task Delay(TimeSpan time, CancellationToken cancellation = default) => Task.Delay(time, cancellation);
}
