namespace Corvane.Foundation;

/// <summary>
/// The queue to the main thread: any thread adds an action, and the main loop runs them in order of arrival.
/// One drain is posted when none is pending, so an idle window costs nothing.
/// </summary>
/// <remarks>
/// What an action queues waits for the next drain. A failing action ends its drain; those behind it run first in
/// the next one.
/// </remarks>
public sealed class EventProcessor
{
    private readonly Lock _queueLock = new();
    private readonly Func<IMainLoop> _mainLoop;
    private readonly Queue<Action> _executing = new();
    private readonly List<Action> _queued = [];

    /// <summary>The loop that has a drain to run; none when there is nothing to do. Another loop may have taken its place.</summary>
    private IMainLoop? _drainPendingOn;

    public EventProcessor(IMainLoop mainLoop) => _mainLoop = () => mainLoop;

    private EventProcessor() => _mainLoop = () => MachinePorts.MainLoop;

    public static EventProcessor instance { get; set; } = new();

    public void QueueEvent(Action action)
    {
        var loop = _mainLoop();
        lock (_queueLock)
        {
            _queued.Add(action);
            if (_drainPendingOn == loop) return;
            _drainPendingOn = loop;
        }

        loop.Post(Drain);
    }

    /// <summary>Does the work on the main thread, at once for a caller that is there already, and ends when it has.</summary>
    public Task Run(Func<Task> work)
    {
        if (_mainLoop().IsMainThread) return work();
        var done = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        QueueEvent(async () =>
        {
            try
            {
                await work();
                done.SetResult();
            }
            catch (Exception ex)
            {
                done.SetException(ex);
            }
        });
        return done.Task;
    }

    private void Drain()
    {
        lock (_queueLock)
        {
            _drainPendingOn = null;
            foreach (var action in _queued) _executing.Enqueue(action);
            _queued.Clear();
        }

        while (_executing.TryDequeue(out var action))
        {
            try
            {
                action();
            }
            catch (Exception ex)
            {
                LogManager.Trace($"EventProcessor: {ex}", LogManager.LOGLEVEL.ERROR);
                ContinueInNextDrain();
                return;
            }
        }
    }

    private void ContinueInNextDrain()
    {
        var loop = _mainLoop();
        lock (_queueLock)
        {
            if (_drainPendingOn == loop || _executing.Count == 0) return;
            _drainPendingOn = loop;
        }

        loop.Post(Drain);
    }
}
